/*
 * Holds the schemas and value types that need no description in the metadata, and answers lookups
 * in these and in described ones alike. Flat tables of rows are turned into the same maps that the
 * reader of extension schemas fills, so that one set of search functions serves both. The maps are
 * built at the first request and then shared for the rest of the process. Prefixes in the tables
 * are resolved to namespaces through one list, which the writing of metadata also consults to
 * decide which prefixes are to stay.
 */
#include "PDFObjectLayer/metadata/GOPDFASchemas.h"

namespace {

// A schema or value type with its prefix, then its properties or fields with their types.
struct Row {
  // 'S' opens a schema and 'V' a value type. A row of another kind, 'P' in these tables, belongs
  // to the last one opened, so the order of rows carries the structure.
  char kind;
  // The title of a schema, the name by which other rows refer to a value type, or the bare name of
  // a property or field without its prefix.
  const char* name;
  // The prefix for a schema or value type, which has to be in kPrefixes. For a property or field
  // it is the type, where "seq", "bag" or "alt" before a name makes an array of that type.
  const char* detail;
};

// The table has to begin with a 'V' row. Several types may share one prefix, as Flash and
// CFAPattern do with "exif", so a type is told by its name and not by its namespace. Types refer
// to each other by name too: the field "event" of Version is a ResourceEvent, whose own fields are
// listed further up. The last four types describe the descriptions of schemas themselves.
constexpr Row kValueTypes[] = {
    {'V', "Dimensions", "stDim"},
    {'P', "w", "Real"},
    {'P', "h", "Real"},
    {'P', "unit", "Choice"},
    {'V', "Thumbnail", "xapGImg"},
    {'P', "height", "Integer"},
    {'P', "width", "Integer"},
    {'P', "format", "Choice"},
    {'P', "image", "Text"},
    {'V', "ResourceEvent", "stEvt"},
    {'P', "action", "Choice"},
    {'P', "instanceID", "URI"},
    {'P', "parameters", "Text"},
    {'P', "softwareAgent", "AgentName"},
    {'P', "when", "Date"},
    {'V', "ResourceRef", "stRef"},
    {'P', "instanceID", "URI"},
    {'P', "documentID", "URI"},
    {'P', "versionID", "Text"},
    {'P', "renditionClass", "RenditionClass"},
    {'P', "renditionParams", "Text"},
    {'P', "manager", "AgentName"},
    {'P', "managerVariant", "Text"},
    {'P', "manageTo", "URI"},
    {'P', "manageUI", "URI"},
    {'V', "Version", "stVer"},
    {'P', "comments", "Text"},
    {'P', "event", "ResourceEvent"},
    {'P', "modifyDate", "Date"},
    {'P', "modifier", "ProperName"},
    {'P', "version", "Text"},
    {'V', "Flash", "exif"},
    {'P', "Fired", "Boolean"},
    {'P', "Return", "Choice"},
    {'P', "Mode", "Choice"},
    {'P', "Function", "Boolean"},
    {'P', "RedEyeMode", "Boolean"},
    {'V', "OECF/SFR", "exif"},
    {'P', "Columns", "Integer"},
    {'P', "Names", "seq Text"},
    {'P', "Rows", "Integer"},
    {'P', "Values", "seq Rational"},
    {'V', "CFAPattern", "exif"},
    {'P', "Columns", "Integer"},
    {'P', "Rows", "Integer"},
    {'P', "Values", "seq Integer"},
    {'V', "DeviceSettings", "exif"},
    {'P', "Columns", "Integer"},
    {'P', "Rows", "Integer"},
    {'P', "Settings", "seq Text"},
    {'V', "Job", "stJob"},
    {'P', "name", "Text"},
    {'P', "id", "Text"},
    {'P', "url", "URL"},
    {'V', "Schema", "pdfaSchema"},
    {'P', "schema", "Text"},
    {'P', "namespaceURI", "URI"},
    {'P', "prefix", "Text"},
    {'P', "property", "seq Property"},
    {'P', "valueType", "seq ValueType"},
    {'V', "Property", "pdfaProperty"},
    {'P', "name", "Text"},
    {'P', "valueType", "Text"},
    {'P', "category", "Text"},
    {'P', "description", "Text"},
    {'V', "ValueType", "pdfaType"},
    {'P', "type", "Text"},
    {'P', "namespaceURI", "URI"},
    {'P', "prefix", "Text"},
    {'P', "description", "Text"},
    {'P', "field", "seq Field"},
    {'V', "Field", "pdfaField"},
    {'P', "name", "Text"},
    {'P', "valueType", "Text"},
    {'P', "description", "Text"},
};

// The table has to begin with an 'S' row, and a namespace should open just one schema, since a
// search by namespace stops at the first. A structured type leads on to kValueTypes: "Thumbnails"
// is "alt Thumbnail", an array whose items have the fields height, width, format and image. The
// schema with prefix "pdfaid" has no rows here, although its namespace is known below, so a search
// in this set does not find it.
constexpr Row kSchemas[] = {
    {'S', "Dublin Core Schema", "dc"},
    {'P', "contributor", "bag ProperName"},
    {'P', "coverage", "Text"},
    {'P', "creator", "seq ProperName"},
    {'P', "date", "seq Date"},
    {'P', "description", "Lang Alt"},
    {'P', "format", "MIMEType"},
    {'P', "identifier", "Text"},
    {'P', "language", "bag Locale"},
    {'P', "publisher", "bag ProperName"},
    {'P', "relation", "bag Text"},
    {'P', "rights", "Lang Alt"},
    {'P', "source", "Text"},
    {'P', "subject", "bag Text"},
    {'P', "title", "Lang Alt"},
    {'P', "type", "bag Choice"},
    {'S', "XMP Basic Schema", "xmp"},
    {'P', "Advisory", "bag XPath"},
    {'P', "BaseURL", "URL"},
    {'P', "CreateDate", "Date"},
    {'P', "CreatorTool", "AgentName"},
    {'P', "Identifier", "bag Text"},
    {'P', "MetadataDate", "Date"},
    {'P', "ModifyDate", "Date"},
    {'P', "Nickname", "Text"},
    {'P', "Thumbnails", "alt Thumbnail"},
    {'S', "XMP Rights Management Schema", "xmpRights"},
    {'P', "Certificate", "URL"},
    {'P', "Marked", "Boolean"},
    {'P', "Owner", "bag ProperName"},
    {'P', "UsageTerms", "Lang Alt"},
    {'P', "WebStatement", "URL"},
    {'S', "XMP Media Management Schema", "xmpMM"},
    {'P', "DerivedFrom", "ResourceRef"},
    {'P', "DocumentID", "URI"},
    {'P', "History", "seq ResourceEvent"},
    {'P', "ManagedFrom", "ResourceRef"},
    {'P', "Manager", "AgentName"},
    {'P', "ManageTo", "URI"},
    {'P', "ManageUI", "URI"},
    {'P', "ManagerVariant", "Text"},
    {'P', "RenditionClass", "RenditionClass"},
    {'P', "RenditionParams", "Text"},
    {'P', "VersionID", "Text"},
    {'P', "Versions", "seq Version"},
    {'P', "LastURL", "URL"},
    {'P', "RenditionOf", "ResourceRef"},
    {'P', "SaveID", "Integer"},
    {'P', "InstanceID", "URI"},
    {'S', "XMP Basic Job Ticket Schema", "xmpBJ"},
    {'P', "JobRef", "bag Job"},
    {'S', "XMP Paged-Text Schema", "xmpTPg"},
    {'P', "MaxPageSize", "Dimensions"},
    {'P', "NPages", "Integer"},
    {'S', "Adobe PDF Schema", "pdf"},
    {'P', "Keywords", "Text"},
    {'P', "PDFVersion", "Text"},
    {'P', "Producer", "AgentName"},
    {'S', "Photoshop Schema", "photoshop"},
    {'P', "AuthorsPosition", "Text"},
    {'P', "CaptionWriter", "ProperName"},
    {'P', "Category", "Text"},
    {'P', "City", "Text"},
    {'P', "Country", "Text"},
    {'P', "Credit", "Text"},
    {'P', "DateCreated", "Date"},
    {'P', "Headline", "Text"},
    {'P', "Instructions", "Text"},
    {'P', "Source", "Text"},
    {'P', "State", "Text"},
    {'P', "SupplementalCategories", "Text"},
    {'P', "TransmissionReference", "Text"},
    {'P', "Urgency", "Integer"},
    {'S', "EXIF Schema for TIFF Properties", "tiff"},
    {'P', "ImageWidth", "Integer"},
    {'P', "ImageLength", "Integer"},
    {'P', "BitsPerSample", "seq Integer"},
    {'P', "Compression", "Integer"},
    {'P', "PhotometricInterpretation", "Integer"},
    {'P', "Orientation", "Integer"},
    {'P', "SamplesPerPixel", "Integer"},
    {'P', "PlanarConfiguration", "Integer"},
    {'P', "YCbCrSubSampling", "seq Integer"},
    {'P', "YCbCrPositioning", "Integer"},
    {'P', "XResolution", "Rational"},
    {'P', "YResolution", "Rational"},
    {'P', "ResolutionUnit", "Integer"},
    {'P', "TransferFunction", "seq Integer"},
    {'P', "WhitePoint", "seq Rational"},
    {'P', "PrimaryChromaticities", "seq Rational"},
    {'P', "YCbCrCoefficients", "seq Rational"},
    {'P', "ReferenceBlackWhite", "seq Rational"},
    {'P', "DateTime", "Date"},
    {'P', "ImageDescription", "Lang Alt"},
    {'P', "Make", "ProperName"},
    {'P', "Model", "ProperName"},
    {'P', "Software", "AgentName"},
    {'P', "Artist", "ProperName"},
    {'P', "Copyright", "Lang Alt"},
    {'S', "EXIF Schema for EXIF-specific Properties", "exif"},
    {'P', "ExifVersion", "Text"},
    {'P', "FlashpixVersion", "Text"},
    {'P', "ColorSpace", "Integer"},
    {'P', "ComponentsConfiguration", "seq Integer"},
    {'P', "CompressedBitsPerPixel", "Rational"},
    {'P', "PixelXDimension", "Integer"},
    {'P', "PixelYDimension", "Integer"},
    {'P', "MakerNote", "Text"},
    {'P', "UserComment", "Lang Alt"},
    {'P', "RelatedSoundFile", "Text"},
    {'P', "DateTimeOriginal", "Date"},
    {'P', "DateTimeDigitized", "Date"},
    {'P', "ExposureTime", "Rational"},
    {'P', "FNumber", "Rational"},
    {'P', "ExposureProgram", "Integer"},
    {'P', "SpectralSensitivity", "Text"},
    {'P', "ISOSpeedRatings", "seq Integer"},
    {'P', "OECF", "OECF/SFR"},
    {'P', "ShutterSpeedValue", "Rational"},
    {'P', "ApertureValue", "Rational"},
    {'P', "BrightnessValue", "Rational"},
    {'P', "ExposureBiasValue", "Rational"},
    {'P', "MaxApertureValue", "Rational"},
    {'P', "SubjectDistance", "Rational"},
    {'P', "MeteringMode", "Integer"},
    {'P', "LightSource", "Integer"},
    {'P', "Flash", "Flash"},
    {'P', "FocalLength", "Rational"},
    {'P', "SubjectArea", "seq Integer"},
    {'P', "FlashEnergy", "Rational"},
    {'P', "SpatialFrequencyResponse", "OECF/SFR"},
    {'P', "FocalPlaneXResolution", "Rational"},
    {'P', "FocalPlaneYResolution", "Rational"},
    {'P', "FocalPlaneResolutionUnit", "Integer"},
    {'P', "SubjectLocation", "seq Integer"},
    {'P', "ExposureIndex", "Rational"},
    {'P', "SensingMethod", "Integer"},
    {'P', "FileSource", "Integer"},
    {'P', "SceneType", "Integer"},
    {'P', "CFAPattern", "CFAPattern"},
    {'P', "CustomRendered", "Integer"},
    {'P', "ExposureMode", "Integer"},
    {'P', "WhiteBalance", "Integer"},
    {'P', "DigitalZoomRatio", "Rational"},
    {'P', "FocalLengthIn35mmFilm", "Integer"},
    {'P', "SceneCaptureType", "Integer"},
    {'P', "GainControl", "Integer"},
    {'P', "Contrast", "Integer"},
    {'P', "Saturation", "Integer"},
    {'P', "Sharpness", "Integer"},
    {'P', "DeviceSettingDescription", "DeviceSettings"},
    {'P', "SubjectDistanceRange", "Integer"},
    {'P', "ImageUniqueID", "Text"},
    {'P', "GPSVersionID", "Text"},
    {'P', "GPSLatitude", "GPSCoordinate"},
    {'P', "GPSLongitude", "GPSCoordinate"},
    {'P', "GPSAltitudeRef", "Integer"},
    {'P', "GPSAltitude", "Rational"},
    {'P', "GPSTimeStamp", "Date"},
    {'P', "GPSSatellites", "Text"},
    {'P', "GPSStatus", "Text"},
    {'P', "GPSMeasureMode", "Integer"},
    {'P', "GPSDOP", "Rational"},
    {'P', "GPSSpeedRef", "Text"},
    {'P', "GPSSpeed", "Rational"},
    {'P', "GPSTrackRef", "Text"},
    {'P', "GPSTrack", "Rational"},
    {'P', "GPSImgDirectionRef", "Text"},
    {'P', "GPSImgDirection", "Rational"},
    {'P', "GPSMapDatum", "Text"},
    {'P', "GPSDestLatitude", "GPSCoordinate"},
    {'P', "GPSDestLongitude", "GPSCoordinate"},
    {'P', "GPSDestBearingRef", "Text"},
    {'P', "GPSDestBearing", "Rational"},
    {'P', "GPSDestDistanceRef", "Text"},
    {'P', "GPSDestDistance", "Rational"},
    {'P', "GPSProcessingMethod", "Text"},
    {'P', "GPSAreaInformation", "Text"},
    {'P', "GPSDifferential", "Integer"},
    {'S', "PDF/A extension schema container schema", "pdfaExtension"},
    {'P', "schemas", "bag Schema"},
};

// What XMP has had since 2005, on which the second part of PDF/A rests.
constexpr Row kNewerValueTypes[] = {
    {'V', "Font", "stFnt"},
    {'P', "fontName", "Text"},
    {'P', "fontFamily", "Text"},
    {'P', "fontFace", "Text"},
    {'P', "fontType", "Choice"},
    {'P', "versionString", "Text"},
    {'P', "composite", "Boolean"},
    {'P', "fontFileName", "Text"},
    {'P', "childFontFiles", "seq Text"},
    {'V', "Colorant", "xmpG"},
    {'P', "swatchName", "Text"},
    {'P', "mode", "Choice"},
    {'P', "type", "Choice"},
    {'P', "cyan", "Real"},
    {'P', "magenta", "Real"},
    {'P', "yellow", "Real"},
    {'P', "black", "Real"},
    {'P', "red", "Integer"},
    {'P', "green", "Integer"},
    {'P', "blue", "Integer"},
    {'P', "L", "Real"},
    {'P', "A", "Integer"},
    {'P', "B", "Integer"},
    {'V', "ProjectLink", "xmpDM"},
    {'P', "type", "Choice"},
    {'P', "path", "URI"},
    {'V', "Time", "xmpDM"},
    {'P', "value", "Integer"},
    {'P', "scale", "Rational"},
    {'V', "Timecode", "xmpDM"},
    {'P', "timeValue", "Text"},
    {'P', "timeFormat", "Choice"},
    {'V', "Marker", "xmpDM"},
    {'P', "startTime", "Time"},
    {'P', "duration", "Time"},
    {'P', "comment", "Text"},
    {'P', "name", "Text"},
    {'P', "location", "URI"},
    {'P', "target", "Text"},
    {'P', "type", "Choice"},
    {'V', "Media", "xmpDM"},
    {'P', "path", "URI"},
    {'P', "track", "Text"},
    {'P', "startTime", "Time"},
    {'P', "duration", "Time"},
    {'P', "managed", "Boolean"},
    {'P', "webStatement", "URI"},
    {'V', "beatSpliceStretch", "xmpDM"},
    {'P', "useFileBeatsMarker", "Boolean"},
    {'P', "riseInDecibel", "Real"},
    {'P', "riseInTimeDuration", "Time"},
    {'V', "resampleParams", "xmpDM"},
    {'P', "quality", "Choice"},
    {'V', "timeScaleStretch", "xmpDM"},
    {'P', "quality", "Choice"},
    {'P', "frameSize", "Real"},
    {'P', "frameOverlappingPercentage", "Real"},
};

// These rows add to kSchemas and do not repeat it. "xmp" stands in both tables, here with Label
// and Rating alone, so a search for CreateDate in this set finds the schema but not the property;
// whoever wants everything has to ask both sets. Types may come from either table of value types:
// "Fonts" needs the newer Font, while "videoFrameSize" needs Dimensions from the older one.
constexpr Row kNewerSchemas[] = {
    {'S', "XMP Basic Schema", "xmp"},
    {'P', "Label", "Text"},
    {'P', "Rating", "Integer"},
    {'S', "XMP Paged-Text Schema", "xmpTPg"},
    {'P', "Fonts", "bag Font"},
    {'P', "Colorants", "seq Colorant"},
    {'P', "PlateNames", "seq Text"},
    {'S', "XMP Dynamic Media Schema", "xmpDM"},
    {'P', "projectRef", "ProjectLink"},
    {'P', "videoFrameRate", "Choice"},
    {'P', "videoFrameSize", "Dimensions"},
    {'P', "videoPixelAspectRatio", "Rational"},
    {'P', "videoPixelDepth", "Choice"},
    {'P', "videoColorSpace", "Choice"},
    {'P', "videoAlphaMode", "Choice"},
    {'P', "videoAlphaPremultipleColor", "Colorant"},
    {'P', "videoAlphaUnityIsTransparent", "Boolean"},
    {'P', "videoCompressor", "Text"},
    {'P', "videoFieldOrder", "Choice"},
    {'P', "pullDown", "Choice"},
    {'P', "audioSampleRate", "Integer"},
    {'P', "audioSampleType", "Choice"},
    {'P', "audioChannelType", "Choice"},
    {'P', "audioCompressor", "Text"},
    {'P', "speakerPlacement", "Text"},
    {'P', "fileDataRate", "Rational"},
    {'P', "tapeName", "Text"},
    {'P', "altTapeName", "Text"},
    {'P', "startTimecode", "Timecode"},
    {'P', "altTimecode", "Timecode"},
    {'P', "duration", "Time"},
    {'P', "scene", "Text"},
    {'P', "shotName", "Text"},
    {'P', "shotDate", "Date"},
    {'P', "shotLocation", "Text"},
    {'P', "logComment", "Text"},
    {'P', "markers", "seq Marker"},
    {'P', "contributedMedia", "bag Media"},
    {'P', "absPeakAudioFilePath", "URI"},
    {'P', "relativePeakAudioFilePath", "URI"},
    {'P', "videoModDate", "Date"},
    {'P', "audioModDate", "Date"},
    {'P', "metadataModDate", "Date"},
    {'P', "artist", "Text"},
    {'P', "album", "Text"},
    {'P', "trackNumber", "Integer"},
    {'P', "genre", "Text"},
    {'P', "copyright", "Text"},
    {'P', "releaseDate", "Date"},
    {'P', "composer", "Text"},
    {'P', "engineer", "Text"},
    {'P', "tempo", "Real"},
    {'P', "instrument", "Text"},
    {'P', "introTime", "Time"},
    {'P', "outCue", "Time"},
    {'P', "relativeTimestamp", "Time"},
    {'P', "loop", "Boolean"},
    {'P', "numberOfBeats", "Real"},
    {'P', "key", "Choice"},
    {'P', "stretchMode", "Choice"},
    {'P', "timeScaleParams", "timeScaleStretch"},
    {'P', "resampleParams", "resampleParams"},
    {'P', "beatSpliceParams", "beatSpliceStretch"},
    {'P', "timeSignature", "Choice"},
    {'P', "scaleType", "Choice"},
    {'S', "Camera Raw Schema", "crs"},
    {'P', "AutoBrightness", "Boolean"},
    {'P', "AutoContrast", "Boolean"},
    {'P', "AutoExposure", "Boolean"},
    {'P', "AutoShadows", "Boolean"},
    {'P', "BlueHue", "Integer"},
    {'P', "BlueSaturation", "Integer"},
    {'P', "Brightness", "Integer"},
    {'P', "CameraProfile", "Text"},
    {'P', "ChromaticAberrationB", "Integer"},
    {'P', "ChromaticAberrationR", "Integer"},
    {'P', "ColorNoiseReduction", "Integer"},
    {'P', "Contrast", "Integer"},
    {'P', "CropTop", "Real"},
    {'P', "CropLeft", "Real"},
    {'P', "CropBottom", "Real"},
    {'P', "CropRight", "Real"},
    {'P', "CropAngle", "Real"},
    {'P', "CropWidth", "Real"},
    {'P', "CropHeight", "Real"},
    {'P', "CropUnits", "Integer"},
    {'P', "Exposure", "Real"},
    {'P', "GreenHue", "Integer"},
    {'P', "GreenSaturation", "Integer"},
    {'P', "HasCrop", "Boolean"},
    {'P', "HasSettings", "Boolean"},
    {'P', "LuminanceSmoothing", "Integer"},
    {'P', "RawFileName", "Text"},
    {'P', "RedHue", "Integer"},
    {'P', "RedSaturation", "Integer"},
    {'P', "Saturation", "Integer"},
    {'P', "Shadows", "Integer"},
    {'P', "ShadowTint", "Integer"},
    {'P', "Sharpness", "Integer"},
    {'P', "Temperature", "Integer"},
    {'P', "Tint", "Integer"},
    {'P', "ToneCurve", "seq Text"},
    {'P', "ToneCurveName", "Choice"},
    {'P', "Version", "Text"},
    {'P', "VignetteAmount", "Integer"},
    {'P', "VignetteMidpoint", "Integer"},
    {'P', "WhiteBalance", "Choice"},
    {'S', "EXIF Schema for Additional EXIF Properties", "aux"},
    {'P', "Lens", "Text"},
    {'P', "SerialNumber", "Text"},
};

// Both views point into string literals, so they hold for the whole run of the program.
struct Prefix {
  // The prefix is written without its colon, the namespace with its closing "/" or "#", which is
  // part of the name and counts when namespaces are compared.
  std::string_view prefix, uri;
};

// Every prefix used by an 'S' or 'V' row has to be here. Without its entry the schema would be
// built with a namespace that is present but empty, and a search by its real namespace would miss
// it. An entry also has an effect on written packets: a namespace that the toolkit writes with the
// prefix given here keeps that prefix, whatever the document used before.
constexpr Prefix kPrefixes[] = {
    {"dc", "http://purl.org/dc/elements/1.1/"},
    {"xmp", "http://ns.adobe.com/xap/1.0/"},
    {"xmpRights", "http://ns.adobe.com/xap/1.0/rights/"},
    {"xmpMM", "http://ns.adobe.com/xap/1.0/mm/"},
    {"xmpBJ", "http://ns.adobe.com/xap/1.0/bj/"},
    {"xmpTPg", "http://ns.adobe.com/xap/1.0/t/pg/"},
    {"pdf", "http://ns.adobe.com/pdf/1.3/"},
    {"photoshop", "http://ns.adobe.com/photoshop/1.0/"},
    {"tiff", "http://ns.adobe.com/tiff/1.0/"},
    {"exif", "http://ns.adobe.com/exif/1.0/"},
    {"xmpDM", "http://ns.adobe.com/xmp/1.0/DynamicMedia/"},
    {"crs", "http://ns.adobe.com/camera-raw-settings/1.0/"},
    {"aux", "http://ns.adobe.com/exif/1.0/aux/"},
    {"stFnt", "http://ns.adobe.com/xap/1.0/sType/Font#"},
    {"xmpG", "http://ns.adobe.com/xap/1.0/g/"},
    {"stDim", "http://ns.adobe.com/xap/1.0/sType/Dimensions#"},
    {"xapGImg", "http://ns.adobe.com/xap/1.0/g/img/"},
    {"stEvt", "http://ns.adobe.com/xap/1.0/sType/ResourceEvent#"},
    {"stRef", "http://ns.adobe.com/xap/1.0/sType/ResourceRef#"},
    {"stVer", "http://ns.adobe.com/xap/1.0/sType/Version#"},
    {"stJob", "http://ns.adobe.com/xap/1.0/sType/Job#"},
    {"pdfaExtension", "http://www.aiim.org/pdfa/ns/extension/"},
    {"pdfaSchema", "http://www.aiim.org/pdfa/ns/schema#"},
    {"pdfaProperty", "http://www.aiim.org/pdfa/ns/property#"},
    {"pdfaType", "http://www.aiim.org/pdfa/ns/type#"},
    {"pdfaField", "http://www.aiim.org/pdfa/ns/field#"},
    {"pdfaid", "http://www.aiim.org/pdfa/ns/id/"},
};

// Numbers new records from 1, like positions in an XMP array: an empty map gets key 1, one with
// two records gets key 3. This holds only for maps filled solely this way. With the keys 1 and 3
// the size would lead to 3 again and answer the old record instead of a new one.
template <class T>
T& Append(std::map<std::uint32_t, T>& items) {
  return items[static_cast<std::uint32_t>(items.size() + 1)];
}

// Serves properties and fields alike, as both have the same record. Category and description stay
// unset, which is not the same as empty, so code that reads predefined entries has to expect them
// to be missing.
void AddProperty(std::map<std::uint32_t, GOPDFAPropertyDesc>& properties, const Row& row) {
  GOPDFAPropertyDesc& property = Append(properties);
  property.name = row.name;
  property.valueType = row.detail;
}

// Makes one schema for each 'S' row and gives it the rows up to the next one. The first row must
// be an 'S' row, since there is no schema to add to before it. From kSchemas, key 1 becomes "dc",
// with contributor as its property 1 and coverage as its property 2. The value types of the
// schemas stay empty here.
template <std::size_t count>
GOPDFASchemaSet MakeSchemas(const Row (&rows)[count]) {
  GOPDFASchemaSet made;
  // Points into the map. Adding further schemas does not invalidate it, because a std::map keeps
  // its elements where they are; a container that moves them would need an index instead.
  GOPDFASchemaDesc* schema = nullptr;
  for (const Row& row : rows) {
    if (row.kind == 'S') {
      schema = &Append(made);
      schema->schema = row.name;
      schema->prefix = row.detail;
      // The tables name prefixes only, and the namespace is derived from them, so that it is
      // spelled in one place for schemas and value types.
      schema->namespaceURI = GOPDFANamespaceOf(row.detail);
    } else {
      AddProperty(schema->properties, row);
    }
  }
  return made;
}

// Works as MakeSchemas does, with 'V' rows as the openers, and so needs one of them first. From
// kValueTypes, key 1 becomes Dimensions with w, h and unit as its fields 1 to 3. The description
// stays unset.
template <std::size_t count>
GOPDFAValueTypes MakeValueTypes(const Row (&rows)[count]) {
  GOPDFAValueTypes made;
  GOPDFAValueTypeDesc* type = nullptr;
  for (const Row& row : rows) {
    if (row.kind == 'V') {
      type = &Append(made);
      type->type = row.name;
      type->prefix = row.detail;
      type->namespaceURI = GOPDFANamespaceOf(row.detail);
    } else {
      AddProperty(type->fields, row);
    }
  }
  return made;
}

}  // namespace

// Compares the whole prefix, with regard to case and without a colon: "xmp" is found, "XMP" and
// "xmp:" are not. An empty result means that the prefix is unknown, so callers that compare it
// with a namespace have to bear in mind that it equals an empty one.
std::string GOPDFANamespaceOf(std::string_view prefix) {
  for (const Prefix& known : kPrefixes) {
    if (known.prefix == prefix) return std::string(known.uri);
  }
  return {};
}

// Built by the first call and never changed afterwards. The language makes the initialization of a
// local static happen once even when threads arrive together. Pointers that the search functions
// return into this set stay good until the program ends.
const GOPDFASchemaSet& GOPDFAPredefinedSchemas() {
  static const GOPDFASchemaSet schemas = MakeSchemas(kSchemas);
  return schemas;
}

// Shared in the same way. GOPDFAFindValueType falls back on this list for any schema, so a schema
// need not carry copies of these types.
const GOPDFAValueTypes& GOPDFAPredefinedValueTypes() {
  static const GOPDFAValueTypes types = MakeValueTypes(kValueTypes);
  return types;
}

// The lambda lets the set be completed while it can still be changed; after that it is constant.
const GOPDFASchemaSet& GOPDFANewerSchemas() {
  static const GOPDFASchemaSet schemas = [] {
    GOPDFASchemaSet made = MakeSchemas(kNewerSchemas);
    // Every schema gets its own copy of all newer types, because a type is looked up in the schema
    // at hand and then among the predefined ones, which lack the newer types. Without this the
    // type Font of "xmpTPg:Fonts" would not be found.
    for (auto& [index, schema] : made) schema.valueTypes = MakeValueTypes(kNewerValueTypes);
    return made;
  }();
  return schemas;
}

// Goes through the schemas by ascending number, so the lowest wins when two have the same
// namespace. The result points into the given set and is good as long as that record is.
const GOPDFASchemaDesc* GOPDFAFindSchemaByURI(const GOPDFASchemaSet& schemas, std::string_view uri) {
  for (const auto& [index, schema] : schemas) {
    // A missing namespace counts as empty here, so a search for an empty one answers the first
    // schema that has none.
    if (schema.namespaceURI.value_or("") == uri) return &schema;
  }
  return nullptr;
}

// Takes the fields of a value type as well as the properties of a schema, since both are kept in
// the same kind of map. With duplicate names the one with the lowest number is found, and an entry
// without a name is matched by an empty one.
const GOPDFAPropertyDesc* GOPDFAFindDescByName(const std::map<std::uint32_t, GOPDFAPropertyDesc>& properties,
                                               std::string_view name) {
  for (const auto& [index, property] : properties) {
    if (property.name.value_or("") == name) return &property;
  }
  return nullptr;
}

const GOPDFAPropertyDesc* GOPDFAFindProperty(const GOPDFASchemaSet& schemas, std::string_view uri,
                                             std::string_view name, const GOPDFASchemaDesc*& schema) {
  // Set in any case, so the caller need not initialize it. Two kinds of failure can be told apart:
  // with an unknown namespace both pointers are null, while for the namespace of "dc" and a name
  // it does not have, the schema is set and only the result is null.
  schema = GOPDFAFindSchemaByURI(schemas, uri);
  return schema ? GOPDFAFindDescByName(schema->properties, name) : nullptr;
}

// Wants the bare name of a structured type. "ResourceEvent" is found, but "seq ResourceEvent" is
// not, so the word for the array has to be taken off first. Simple types such as "Text" have no
// predefined entry either, so null does not yet mean that a type is unknown.
const GOPDFAValueTypeDesc* GOPDFAFindValueType(const GOPDFASchemaDesc& schema, std::string_view type) {
  // The order matters: a schema that describes a type under a predefined name gets its own fields,
  // not the predefined ones.
  for (const GOPDFAValueTypes* types : {&schema.valueTypes, &GOPDFAPredefinedValueTypes()}) {
    for (const auto& [index, candidate] : *types) {
      if (candidate.type.value_or("") == type) return &candidate;
    }
  }
  return nullptr;
}
