#pragma once

#include <memory>

#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "colour/GCConverter.h"

class GOColor;
class GOColorSpaceResource;

// A ready way from one device or CIE-based space to another, with the profiles, the device link and the engine that
// were in force when it was made. It takes rows of pixels; for one colour see GOConvertColor.h.
class GOColorConversion {
 public:
  // Which missing profile is named when both are.
  enum Order { kSourceFirst, kTargetFirst };

  // With `useEngine` it throws for a missing profile, unless a device link applies. `image` is for the host's
  // converter.
  GOColorConversion(const GCColorSpace& source, const GCColorSpace& target, const GOConversionSettings& settings,
                    Order order = kSourceFirst, const GCImageData& image = {});
  // One that is kept while neither the colour settings nor any PDF object change, so that asking for each colour costs
  // little. Null when the converters do not know one of the spaces.
  static std::shared_ptr<const GOColorConversion> Find(const GOColorSpaceResource& source,
                                                       const GOColorSpaceResource& target,
                                                       const GOConversionSettings& settings,
                                                       Order order = kSourceFirst);

  // False for a target that no colour can be turned into; then nothing else may be asked.
  bool IsValid() const { return static_cast<bool>(converter_); }
  // Of the settings these two use only the functions.
  bool ChangesValues(const GOConversionSettings& settings) const;
  void Convert(const GTable<double>& in, const GOConversionSettings& settings, GTable<double>& out) const;
  // Whether the same values are something else in the target, such as device colours for ICC-based ones.
  bool ChangesSpace() const { return changesSpace_; }

 private:
  GCConverterRef converter_;
  bool changesSpace_;
};

// Whether what is in black ink alone, such as text, also where it was scanned, keeps it between these spaces, by the
// plain formula instead of the profiles: full ink is to stay full. A device link, or another press, is meant for black,
// too.
bool GOKeepsBlackInk(const GOColorSpaceResource& source, const GOColorSpaceResource& target,
                     const GOConversionSettings& settings);

// The same for such a colour, or for the strongest of several, without spot inks (GOWithoutInks).
bool GOKeepsBlackInk(const GOColor& color, const GOColorSpaceResource& target, const GOConversionSettings& settings);

// Whether a spot colour with this alternate space, such as Schwarz, is meant for the black plate, as the gray of a page
// is: by a profile it would become a mix of all inks.
bool GOGoesToBlackPlate(const GOColorSpaceResource& alternate, const GOColorSpaceResource& target);

// Registration marks stay on every plate of CMYK with their tint, whatever their alternate space makes them look like.
bool GOStaysOnAllPlates(const GOColorSpaceResource& space, const GOColorSpaceResource& target);

// What the converters get for a colour of inks: CMYK where those go by the names of process inks, whatever the
// alternate space makes them look like, else the colour in that space. Null for one without a value.
std::unique_ptr<GOColor> GOWithoutInks(const GOColor& color);
