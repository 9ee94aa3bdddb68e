#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/resources/GOResource.h"
#include "pdf-core/objects/GAStream.h"

class GFSubsetterBase;
class GORecentFontList;
struct GOFontFile;

// A font dictionary: its name and metrics, the font program that shows it, and the changes that fixes make to that.
// What is costly (program, encoding, widths) is read on demand, and dropped again when fifty other fonts were read
// since: hold programs and encodings by the handles that come back. Whoever changes the dictionaries behind the
// resource's back calls ResetCaches. Measures are in glyph space, which GetFontMatrix takes to text space.
class GOFontResource : public GOResource {
 public:
  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kFontResource);

  enum FontKind : std::int32_t { kNoKind, kType1, kType3, kType0, kMultipleMaster, kTrueType };
  enum EmbeddingState : std::int32_t { kNotEmbedded, kEmbeddedWhole, kEmbeddedSubset, kEmbeddedOpenType };
  // Where the program comes from. A substitute is an installed font of another name.
  enum FontSource : std::int32_t { kSourceNone, kSourceEmbedded, kSourceSubset, kSourceInstalled, kSourceSubstitute };
  enum EmbedRefusal : std::int32_t { kNoRefusal, kNotInstalled, kLicenceForbids, kCMapMissing };
  enum DescriptorFlag : std::uint32_t {
    kFixedPitch = 1,
    kSerif = 2,
    kSymbolic = 4,
    kScript = 8,
    kNonsymbolic = 32,
    kItalic = 64,
    kAllCap = 1 << 16,
    kSmallCap = 1 << 17,
    kForceBold = 1 << 18
  };

  // Lets the object factory make fonts.
  static void Register();
  explicit GOFontResource(const GAObject& dictionary) : GOResource(dictionary, kGADict) {}
  GOFontResource(const GOFontResource&) = delete;
  GOFontResource& operator=(const GOFontResource&) = delete;
  ~GOFontResource() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;
  // The copy shares the program and the encoding that are loaded, and has the mark.
  GSharedObject<GOResource> Clone(GOCloneStrategy& strategy) const override;

  virtual FontKind GetFontKind() const { return kNoKind; }
  GADict GetDictionary() const { return GADict::FromObject(GetObject()); }
  // Of any type; the null object when there is none.
  virtual GAObject GetFontDescriptor() const { return GANull(); }
  // Throws 1000000 when there is none; a simple font gets one instead.
  virtual GADict GetFontDescriptorDict() { return GADict::FromObject(GetFontDescriptor()); }

  // Without a tag, and empty for a font that has none.
  GString FindFontName() const;
  // The same, but 1114000 for a font without one. The raw one says whether it took a subset tag away.
  bool GetRawFontName(GBuffer& name, bool stripSubsetPrefix) const;
  GString GetFontName(bool stripSubsetPrefix) const;
  // Without tag and design values; of a Type 0 font that of its descendant, of a Type 3 font none.
  virtual GString GetDisplayName() const { return GetFontName(true); }
  // In all dictionaries of the font, or in none: 1000000 when one of them is missing.
  virtual void SetFontName(const GString& name);

  // The descriptor's flags, with exactly one of kSymbolic and kNonsymbolic. They hide the flags that visitors leave:
  // write GOUserFlags::GetFlags for those.
  std::uint32_t GetFlags() const;
  void SetFlags(std::uint32_t flags);
  bool HasFlags(std::uint32_t mask) const { return (GetFlags() & mask) == mask; }

  // Metrics. None of these but the cap height loads a program where the dictionary has the answer.
  virtual GMatrix GetFontMatrix() const { return GMatrix::Scaling(0.001, 0.001); }
  // None also for a box without an area, which says nothing about the glyphs.
  std::optional<GRect> GetFontBBox() const;
  double GetCapHeight() const;
  virtual bool IsVertical() const { return false; }
  // The width and 0; in vertical writing the position vector, by which no text advances.
  virtual GPoint GetDisplacement(const GCharCode& code) const;

  // How strings are read; it has the program, which this loads. Never empty: 1114002 instead.
  virtual GSharedObject<GFEncoding> GetEncoding() const;
  // Writes the encoding, and the widths that go with it, into the dictionaries; the one in use only with `force`. The
  // encoding gets this font's program. 2450 for one of the wrong class.
  virtual void SetEncoding(const GSharedObject<GFEncoding>& encoding, bool force);
  void SetEncodingShared(const GSharedObject<GFEncoding>& encoding) { SetEncoding(encoding, false); }
  // A GFEncoding::GlyphState.
  virtual std::int32_t CheckGlyph(const GCharCode& code) const;
  // Whether a glyph of the string is missing, or there is no program to tell.
  virtual bool HasUnavailableGlyphs(const GBuffer& bytes) const;
  // Whether each glyph of the program has a code.
  virtual bool IsEveryGlyphEncoded() const { return false; }

  // The program: the embedded one, else an installed one. One that can't be read counts as none.
  bool HasFont() const { return !LoadFont().IsEmpty(); }
  bool GetFont(GFFont& font) const;
  GFFont GetFontRef() const;  // 1114001 when there is none
  // The stream of the embedded program.
  bool GetFontFile(GAStream& stream) const;
  virtual bool IsEmbedded() const;
  virtual bool IsEmbeddedOpenType() const;
  // Embedded, and one of its names has a tag.
  bool IsSubset() const;
  EmbeddingState GetEmbeddingState() const;
  virtual FontSource GetFontSourceKind() const;
  // The same, with the whole name; that is empty when there is no program.
  FontSource GetFontSource(GString& name) const;
  // Whether the machine has a font of this name, embedded or not.
  bool IsFontInstalled() const;
  virtual bool FindInstalledFont(GFFont& font) const;
  // Whether an installed font is this one, and no substitute.
  bool GoesByName(const GFFont& font) const;

  // Changing the program. Each of these does all or nothing: on false and on a failure the font is as it was. A program
  // whose glyphs have used up their time, or of a format that the dictionary can't hold, is refused.
  //
  // Whether the installed font could be embedded; the reason is only set on false.
  virtual bool CanEmbed(EmbedRefusal& reason) const;
  // A GOEmbeddingUse, asked of the program in use; true without one.
  bool IsEmbeddingAllowed(std::int32_t use) const;
  // Embeds the installed font, of an OpenType file only its CFF table, when there is no program or an OpenType one.
  bool Embed();
  // Embeds the installed font as it is, in the place of any program but an OpenType one.
  bool EmbedWholeFont();
  // The program, or one with its glyphs under other numbers, as this font's codes ask for an installed one. Throws when
  // that can't be made.
  virtual GFFont FitProgram(const GFFont& program) const { return program; }
  // Embeds that program, in the stream that another font of the document got for it, if any; or a stream that holds
  // one. They throw what they refuse.
  void EmbedFont(const GFFont& font, const GAStream& stream = GAStream());
  void SetFontFile(const GAStream& stream);
  // Takes the program and the subset tag away; false when there was nothing to take. Fails with 1114005.
  virtual bool Unembed();
  // Puts the subsetter's subset in the place of the program and takes its name; or, given the stream and the name that
  // another font got from this subsetter, shares those. False for every failure.
  bool ApplySubset(GFSubsetterBase& subsetter, const GString& name, const GAStream& stream);
  bool ApplySubsetter(GFSubsetterBase& subsetter) { return ApplySubset(subsetter, GString(), GAStream()); }
  // Afterwards: lists the subset's glyphs in the descriptor, as CharSet or CIDSet.
  virtual void OnSubset(const GFSubsetterBase& subsetter);

  // For fixes to remember a font by; it outlasts ResetCaches.
  bool IsMarked() const { return isMarked_; }
  void SetMarked(bool marked) {
    isMarked_ = marked;
    Revise();
  }
  // Another number after each change of program, encoding or mark: what was worked out about the font is then stale.
  std::uint32_t GetRevision() const { return revision_; }

  // Forgets all that was read.
  virtual void ResetCaches();

 protected:
  // Where a program that is about to be embedded comes from.
  enum class Origin { kInstalled, kGiven, kSubset };
  using Finish = std::function<void()>;

  // The stream that this class reads as its program; empty when the descriptor has none.
  virtual GAStream FindFontFile(const GADict& descriptor) const;
  // Makes ready what else has to change with a new program, and changes nothing yet. `program` is empty where only a
  // stream is known. The result runs when the program is in place, and must not fail; none refuses the change.
  virtual Finish PrepareForProgram(const GFFont& program, Origin origin);
  // Whether the codes tell characters, so that a font which numbers its glyphs otherwise shows the same text.
  virtual bool TellsCharacters() const { return true; }
  // The dictionary that has the font's box.
  virtual GAObject GetMeasuredDict() const { return GetFontDescriptor(); }
  // The dictionary that has the descriptor.
  virtual GADict GetDescribedFont() const { return GetDictionary(); }
  // For a new copy: shares what the original has read.
  virtual void ShareCaches(const GOFontResource& original);
  // To be called when a cache was filled.
  void TouchCache() const;
  void Revise() { ++revision_; }
  GOExceptionContextGOFontResource NameInFailures() const;

 private:
  friend class GORecentFontList;

  const GFFont& LoadFont() const;
  bool EmbedInstalledFont(bool whole);
  bool ReplaceProgram(const GOFontFile& file, const GFFont& program, Origin origin, const GString* name = nullptr);
  void RemoveSubsetEntries();

  mutable std::optional<GFFont> font_;
  mutable std::optional<FontSource> source_;
  mutable std::optional<bool> isInstalled_;
  mutable std::optional<double> capHeight_;
  mutable GORecentFontList* recentList_ = nullptr;  // while it is listed there
  mutable bool isNew_ = true;                       // nothing was read or changed yet
  bool isMarked_ = false;
  std::uint32_t revision_ = 0;
};

template <>
struct GValueType<GSharedObject<GOFontResource>> : GValueTypeCode<1017> {};
