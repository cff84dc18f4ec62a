/*
 * Holds the settings and facts of a TIFF frame as properties with texts for the client, and writes
 * them to the current directory of an open file through libtiff. Constructors load the texts by
 * number and, in sets, append the members or choices; later access goes by index, so the order of
 * appending matters. Each write() reports whether libtiff took the value, and those of purely
 * informative properties answer false. Compression, photometric interpretation and image length
 * must be in the file before the data organization is written, because it reads them back.
 */
#include "formats/TIFF/TiffProperties.h"

#include <tiffio.h>

#include <algorithm>
#include <limits>

#include "formats/common/CodecSupport.h"

using CodecSupport::codecText;
using Orvi::StringBuffer;

namespace {

// How getUsage() tells what a client can set on a frame.
constexpr int readOnly = 1;
constexpr int settable = 2;

/// The description is the text after the name.
void loadTexts(unsigned int number, StringBuffer& name, StringBuffer& description) {
  // Texts come in pairs of consecutive numbers: 14105 is a name and 14106 its description.
  name = codecText(number);
  description = codecText(number + 1);
}

// The position in the table below is the enumerator's value. factsOf() relies on this in one
// direction and fromTag() in the other, so a new row must go where its enumerator stands.
struct CompressionFacts {
  int tag;
  unsigned int text;
};
// By TiffCompressionType::Compression.
constexpr CompressionFacts compressions[] = {
    {COMPRESSION_NONE, 14107},          {COMPRESSION_CCITTRLE, 14109},
    {COMPRESSION_CCITTRLEW, 14111},     {COMPRESSION_CCITTFAX3, 14113},
    {COMPRESSION_CCITTFAX4, 14115},     {COMPRESSION_LZW, 14117},
    {COMPRESSION_PACKBITS, 14119},      {COMPRESSION_JPEG, 14123},
    {COMPRESSION_ADOBE_DEFLATE, 14182},
};

CompressionFacts const& factsOf(TiffCompressionType::Compression type) {
  // A negative value becomes a huge index, so one comparison catches both ends. Values outside the
  // table get the facts of the first row, no compression.
  auto const index = static_cast<std::size_t>(type);
  return compressions[index < std::size(compressions) ? index : 0];
}

// Rows are found by id, so their order is free.
struct TextFacts {
  TiffFormatCodec::TiffId id;
  std::uint32_t tag;  // 0: not written
  unsigned int text;
  unsigned int defaultText;
};
constexpr TextFacts textFacts[] = {
    {TiffFormatCodec::ByteOrderId, 0, 14171, 14174},
    {TiffFormatCodec::ArtistId, TIFFTAG_ARTIST, 14147, 14163},
    {TiffFormatCodec::CopyrightId, TIFFTAG_COPYRIGHT, 14149, 14164},
    {TiffFormatCodec::DateTimeId, TIFFTAG_DATETIME, 14161, 14170},
    {TiffFormatCodec::HostComputerId, TIFFTAG_HOSTCOMPUTER, 14151, 14165},
    {TiffFormatCodec::ImageDescriptionId, TIFFTAG_IMAGEDESCRIPTION, 14153, 14166},
    {TiffFormatCodec::MakeId, TIFFTAG_MAKE, 14155, 14167},
    {TiffFormatCodec::ModelId, TIFFTAG_MODEL, 14157, 14168},
    {TiffFormatCodec::SoftwareId, TIFFTAG_SOFTWARE, 14159, 14169},
};

// Null for ids that are no texts; callers must check.
TextFacts const* textFactsOf(TiffFormatCodec::TiffId id) {
  auto const found = std::ranges::find(textFacts, id, &TextFacts::id);
  return found == std::end(textFacts) ? nullptr : found;
}

/// The bytes that a file holds of a text: those of 8-bit texts as they are, others in
/// UTF-8.
std::string fileText(StringBuffer const& text) {
  // Wide and UTF-16 data contain zero bytes within characters, so they must be converted before
  // anything looks for a terminator.
  if (text.type() == StringBuffer::Wide || text.type() == StringBuffer::Utf16)
    return text.toUtf8();
  std::string bytes(reinterpret_cast<char const*>(text.data()),
                    static_cast<std::size_t>(text.numDataBytes()));
  // Drops the terminator and what follows it; without one the minimum keeps all bytes.
  bytes.resize(std::min(bytes.find('\0'), bytes.size()));
  return bytes;
}

/// The member's own class, which the set's constructor put at that index.
template <typename Member>
Member& memberOf(Orvi::FormatCodecInclusivePropertySetInterface const& set, int index) {
  // Nothing checks the cast: index and class must agree with what the constructor appended. The
  // member can be changed even through a constant set.
  return static_cast<Member&>(*set.getProperty(index));
}

}  // namespace

// --- Compression

TiffCompressionType::TiffCompressionType(Compression type)
    : TiffProperty(TiffFormatCodec::CompressionId), type_(type) {
  loadTexts(factsOf(type).text, name_, description_);
  usage_ = readOnly;
  level_ = OrdinaryLevel;
}

// A type is just one choice; the TiffCompression that holds it writes the tag of the selected one.
bool TiffCompressionType::write(tiff*) const { return false; }

int TiffCompressionType::tag() const { return factsOf(type_).tag; }

// Both codes for Deflate lead to the same type, and tag() gives only the Adobe one, so a file with
// the older code is written with the newer. Unknown codes give None, which therefore doesn't prove
// that data is uncompressed.
TiffCompressionType::Compression TiffCompressionType::fromTag(int tag) {
  if (tag == COMPRESSION_DEFLATE) return Deflate;
  auto const found = std::ranges::find(compressions, tag, &CompressionFacts::tag);
  return found == std::end(compressions)
             ? None
             : static_cast<Compression>(found - std::begin(compressions));
}

// Offers only what suits the pixels, and then selects the wanted type among the offers. The
// unnamed flag has no effect.
TiffCompression::TiffCompression(int bitsPerPixel, unsigned short photometric,
                                 unsigned short samplesPerPixel,
                                 TiffCompressionType::Compression type, bool,
                                 bool lzwAllowed)
    : TiffProperty(TiffFormatCodec::CompressionId) {
  using Type = TiffCompressionType;
  identifier_ = CompressionProperty;
  loadTexts(14105, name_, description_);
  required_ = true;
  usage_ = settable;
  auto const offer = [&](std::initializer_list<Type::Compression> types) {
    for (Type::Compression const each : types) {
      Type choice(each);
      appendProperty(&choice);
    }
  };
  // Comes first, so index 0 is the choice without compression.
  offer({Type::None});
  if (lzwAllowed) offer({Type::Lzw});
  // The fax and run-length methods code black and white runs and need 1-bit pixels. JPEG is lossy
  // and would change palette indices into other colours, so 8-bit palette images don't get it. RGB
  // of 24 bits and separated images of 32 bits do, but RGB of 32 bits and grey of 16 bits don't.
  if (bitsPerPixel == 1)
    offer({Type::Group4, Type::Group3, Type::RunLengths, Type::WordAlignedRunLengths});
  // libtiff compresses samples of 8 bits only. JPEG files mostly hold YCbCr, or CMYK.
  else if ((bitsPerPixel == 8 && photometric != PHOTOMETRIC_PALETTE) ||
           (bitsPerPixel <= 24 &&
            (photometric == PHOTOMETRIC_RGB || photometric == PHOTOMETRIC_YCBCR)) ||
           (bitsPerPixel == 32 && photometric == PHOTOMETRIC_SEPARATED))
    offer({Type::Jpeg});
  // Leaves out only images with a single sample of more than 8 bits, such as 16-bit grey.
  if (bitsPerPixel <= 8 || samplesPerPixel > 1) offer({Type::PackBits});
  offer({Type::Deflate});
  // If the type isn't among the offers, the selection stays as it was, and nothing is reported.
  selectCompression(type);
}

// Must run before TiffDataOrganization::write(), which rounds the strips for JPEG. Answers false
// if no compression type is selected.
bool TiffCompression::write(tiff* file) const {
  auto const* const selected =
      dynamic_cast<TiffCompressionType const*>(getProperty(getSelectedIndex()));
  return selected && TIFFSetField(file, TIFFTAG_COMPRESSION, selected->tag()) == 1;
}

// An index without a compression type gives None too, so the answer alone doesn't show that the
// index exists.
TiffCompressionType::Compression TiffCompression::getCompressionType(int index) const {
  auto const* const choice = dynamic_cast<TiffCompressionType const*>(getProperty(index));
  return choice ? choice->type() : TiffCompressionType::None;
}

// The position of a type depends on what the constructor offered, so it is searched for and not
// computed. On false the selection is unchanged.
bool TiffCompression::selectCompression(TiffCompressionType::Compression type) {
  for (int i = 0; i < getNumProperties(); ++i)
    if (getCompressionType(i) == type) {
      setSelectedIndex(i);
      return true;
    }
  return false;
}

// --- Strips and tiles

TiffDataOrganization::TiffDataOrganization(Organization organization, int tileMultiple)
    : FormatCodecDataOrganization(organization),
      TiffProperty(TiffFormatCodec::FrameworkId),
      tileMultiple_(tileMultiple) {
  loadTexts(14125, name_, description_);
  required_ = true;
  usage_ = settable;
}

// Gives the address of the flag so that setting and asking share one mapping. Null for values
// outside the enumeration.
bool* TiffDataOrganization::allowance(Organization organization) {
  switch (organization) {
    case SingleStrip:
      return &singleStripAllowed_;
    case Tiles:
      return &tilesAllowed_;
    case Strips:
      return &stripsAllowed_;
  }
  return nullptr;
}

void TiffDataOrganization::setOrganizationAllowance(Organization organization,
                                                    bool allowed) {
  if (bool* const flag = allowance(organization)) *flag = allowed;
}

// Taking back an allowance doesn't change an organization that is already set; the flag is read
// only here.
bool TiffDataOrganization::setOrganization(Organization organization) {
  bool const* const allowed = allowance(organization);
  return allowed && *allowed &&
         FormatCodecDataOrganization::setOrganization(organization);
}

// Tiles are square: the height passed is ignored and the width serves for both. With a multiple of
// 16, a width of 128 is taken and 100 refused. A multiple of 1 or less refuses all sizes.
bool TiffDataOrganization::setTileDimensions(int width, int) {
  return tileMultiple_ > 1 && width > 0 && width % tileMultiple_ == 0 &&
         FormatCodecDataOrganization::setTileDimensions(width, width);
}

bool TiffDataOrganization::write(tiff* file) const {
  // Tags that aren't set yet give libtiff's defaults, or leave these starting values.
  std::uint32_t length = 0;
  std::uint16_t compression = COMPRESSION_NONE, photometric = 0;
  TIFFGetFieldDefaulted(file, TIFFTAG_IMAGELENGTH, &length);
  TIFFGetFieldDefaulted(file, TIFFTAG_COMPRESSION, &compression);
  TIFFGetFieldDefaulted(file, TIFFTAG_PHOTOMETRIC, &photometric);

  if (organization_ == Tiles) {
    // Width and height count only together; if one is missing, both defaults are taken.
    bool const isSet = tileWidth_ > 0 && tileHeight_ > 0;
    int width = isSet ? tileWidth_ : defaultTileWidth_;
    int height = isSet ? tileHeight_ : defaultTileHeight_;
    // Files with tiles of other sizes give no dimensions.
    if (width < 1 || height < 1)
      width = height = photometric == PHOTOMETRIC_RGB ? 128 : 256;
    return TIFFSetField(file, TIFFTAG_TILEWIDTH, width) == 1 &&
           TIFFSetField(file, TIFFTAG_TILELENGTH, height) == 1;
  }
  // A single strip leaves this at 0, which becomes the full image length below. With 64 bits,
  // rounding up can't overflow and the comparison with the unsigned length is exact.
  std::int64_t rows = 0;
  if (organization_ == Strips)
    rows = rowsPerStrip_ > 0 ? rowsPerStrip_ : defaultRowsPerStrip_;
  // Each strip is a JPEG image of whole blocks.
  if (compression == COMPRESSION_JPEG) rows = (rows + 7) / 8 * 8;
  if (rows < 1 || rows > length) rows = length;
  return TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, static_cast<std::uint32_t>(rows)) == 1;
}

// --- Density, association, transparency

TiffDensity::TiffDensity(double const& x, double const& y, Units units)
    : FormatCodecDensity(x, y, units), TiffProperty(TiffFormatCodec::FrameworkId) {
  loadTexts(14127, name_, description_);
  required_ = true;
  usage_ = settable;
}

int TiffDensity::getCapabilty() const { return 3; }

bool TiffDensity::write(tiff* file) const {
  // Without a known unit the two numbers still give the shape of the pixels by their ratio.
  int const unit = units_ == PerCentimetre ? RESUNIT_CENTIMETER
                   : units_ == PerInch     ? RESUNIT_INCH
                                           : RESUNIT_NONE;
  return TIFFSetField(file, TIFFTAG_XRESOLUTION, x_) == 1 &&
         TIFFSetField(file, TIFFTAG_YRESOLUTION, y_) == 1 &&
         TIFFSetField(file, TIFFTAG_RESOLUTIONUNIT, unit) == 1;
}

TiffAssociation::TiffAssociation(AssociationType type)
    : FormatCodecAssociation(type, 0), TiffProperty(TiffFormatCodec::FrameworkId) {
  loadTexts(14129, name_, description_);
  contextSensitive_ = true;
  usage_ = settable;
}

// Other associations leave the file untouched and answer false.
bool TiffAssociation::write(tiff* file) const {
  return type_ == ReducedResolution &&
         TIFFSetField(file, TIFFTAG_SUBFILETYPE, FILETYPE_REDUCEDIMAGE) == 1;
}

TiffTransparency::TiffTransparency()
    : FormatCodecTransparency(AlphaChannel), TiffProperty(TiffFormatCodec::FrameworkId) {
  loadTexts(14131, name_, description_);
  contextSensitive_ = true;
  usage_ = settable;
}

bool TiffTransparency::write(tiff* file) const {
  // Unassociated means that the colours haven't been multiplied by the alpha value.
  std::uint16_t const kind = EXTRASAMPLE_UNASSALPHA;
  // The sample count goes first because libtiff checks the number of extra samples against it. The
  // 4 samples are three colours and alpha. The kinds are passed as a count and an array, here of
  // one.
  return TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, 4) != 0 &&
         TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, &kind) == 1;
}

// --- Properties with two choices

TiffPhotometricInterpretation::TiffPhotometricInterpretation(
    Interpretation interpretation)
    : FormatCodecExclusivePropertySetInterface(2),
      TiffProperty(TiffFormatCodec::PhotometricInterpretationId) {
  loadTexts(14133, name_, description_);
  usage_ = settable;
  // The enumerator serves as the index and, in write(), as the value of the tag. White must
  // therefore be appended first: TIFF has 0 for white and 1 for black.
  TiffVoidProperty white(14135, 14136), black(14137, 14138);
  appendProperty(&white);
  appendProperty(&black);
  setSelectedIndex(interpretation);
}

TiffPhotometricInterpretation::Interpretation
TiffPhotometricInterpretation::photometricInterpretation() const {
  return getSelectedIndex() == 0 ? MinIsWhite : MinIsBlack;
}

bool TiffPhotometricInterpretation::write(tiff* file) const {
  return TIFFSetField(file, TIFFTAG_PHOTOMETRIC, photometricInterpretation()) == 1;
}

TiffFillOrder::TiffFillOrder(Order order)
    : FormatCodecExclusivePropertySetInterface(2),
      TiffProperty(TiffFormatCodec::FillOrderId) {
  loadTexts(14139, name_, description_);
  contextSensitive_ = true;
  usage_ = settable;
  // The highest bit is index 0 here, but TIFF numbers the two orders 1 and 2, so write()
  // translates instead of passing the index on.
  TiffVoidProperty highest(14141, 14142), lowest(14143, 14144);
  appendProperty(&highest);
  appendProperty(&lowest);
  setSelectedIndex(order);
}

TiffFillOrder::Order TiffFillOrder::fillOrder() const {
  return getSelectedIndex() == 0 ? HighestBitFirst : LowestBitFirst;
}

bool TiffFillOrder::write(tiff* file) const {
  return TIFFSetField(
             file, TIFFTAG_FILLORDER,
             fillOrder() == HighestBitFirst ? FILLORDER_MSB2LSB : FILLORDER_LSB2MSB) == 1;
}

// --- Grey response curve

TiffGrayResponseCurve::TiffGrayResponseCurve()
    : TiffProperty(TiffFormatCodec::GrayResponseCurveId) {
  loadTexts(14145, name_, description_);
  contextSensitive_ = true;
  usage_ = settable;
  level_ = OrdinaryLevel;
}

int TiffGrayResponseCurve::responseLevels() const {
  return static_cast<int>(levels_.size());
}

// The caller provides room for responseLevels() floats. Levels are kept as whole numbers with a
// common divisor: 1500 with 1000 gives 1.5.
void TiffGrayResponseCurve::getResponseLevels(float* levels) const {
  std::ranges::transform(levels_, levels, [this](std::uint16_t level) {
    return static_cast<float>(level) / static_cast<float>(divisor_);
  });
}

void TiffGrayResponseCurve::setResponseLevels(int count, unsigned short const* levels,
                                              int divisor) {
  // A null pointer or a negative count empties the curve instead of reading from it. The levels
  // are copied, so the caller's array may go afterwards.
  levels_.assign(levels, levels + (levels ? std::max(count, 0) : 0));
  divisor_ = divisor;
}

unsigned short TiffGrayResponseCurve::tenthDivisor() const {
  return static_cast<unsigned short>(divisor_);
}

// Valid until the levels are set again or the curve is destroyed. For an empty curve the pointer
// must not be read through.
unsigned short const* TiffGrayResponseCurve::unscaledData() const {
  return levels_.data();
}

// libtiff ignores the tags of these curves, in both directions.
bool TiffGrayResponseCurve::write(tiff*) const { return false; }

// --- Texts

TiffText::TiffText(TiffFormatCodec::TiffId id, StringBuffer const* text)
    : FormatCodecStringProperty(Orvi::AsciiStringBuffer(""), 4096), TiffProperty(id) {
  // The byte order is told to the client but never written, as its row has tag 0.
  usage_ = id == TiffFormatCodec::ByteOrderId ? readOnly : settable;
  if (TextFacts const* const facts = textFactsOf(id)) {
    loadTexts(facts->text, name_, description_);
    defaultValue_ = codecText(facts->defaultText);
  }
  // A null pointer selects the default text. The assignment goes past setValue(), so a text that
  // isn't Ascii can get in here; fileText() turns wide ones into UTF-8 when they are written.
  value_ = text ? *text : defaultValue_;
}

bool TiffText::setValue(StringBuffer const& text) {
  return text.type() == StringBuffer::Ascii && FormatCodecStringProperty::setValue(text);
}

bool TiffText::write(tiff* file) const {
  TextFacts const* const facts = textFactsOf(getTiffId());
  if (!facts || facts->tag == 0) return false;
  // An empty text removes the tag, so a value set earlier doesn't remain in the directory.
  std::string const text = fileText(value_);
  // An empty date is none that readers accept.
  return text.empty() ? TIFFUnsetField(file, facts->tag) == 1
                      : TIFFSetField(file, facts->tag, text.c_str()) == 1;
}

// --- Sample range

TiffSampleRange::TiffSampleRange() : TiffProperty(TiffFormatCodec::SampleRangeId) {
  loadTexts(14180, name_, description_);
  usage_ = settable;
  // Minimum at index 0, maximum at index 1, as getRange() and setRange() expect. Until set, the
  // range is 0 to 255, that of 8-bit samples.
  TiffIntProperty minimum(14194, 14195, 0, 65535, 0),
      maximum(14196, 14197, 0, 65535, 255);
  appendProperty(&minimum);
  appendProperty(&maximum);
}

void TiffSampleRange::getRange(unsigned short& minimum, unsigned short& maximum) const {
  minimum = static_cast<unsigned short>(memberOf<TiffIntProperty>(*this, 0).getValue());
  maximum = static_cast<unsigned short>(memberOf<TiffIntProperty>(*this, 1).getValue());
}

// The answer is that for the maximum only. Both arguments lie within the members' limits by their
// type.
bool TiffSampleRange::setRange(unsigned short minimum, unsigned short maximum) {
  memberOf<TiffIntProperty>(*this, 0).setValue(minimum);
  return memberOf<TiffIntProperty>(*this, 1).setValue(maximum);
}

bool TiffSampleRange::write(tiff* file) const {
  unsigned short minimum, maximum;
  getRange(minimum, maximum);
  return TIFFSetField(file, TIFFTAG_MINSAMPLEVALUE, minimum) != 0 &&
         TIFFSetField(file, TIFFTAG_MAXSAMPLEVALUE, maximum) != 0;
}

// --- Page information

TiffPageInformation::TiffPageInformation(StringBuffer const* documentName,
                                         StringBuffer const* pageName, int pageNumber,
                                         int numPages, double const* x, double const* y)
    : FormatCodecInclusivePropertySetInterface(6),
      TiffProperty(TiffFormatCodec::PageInformationId) {
  loadTexts(14204, name_, description_);
  usage_ = readOnly;
  // The members are filled as locals and appended afterwards. A null pointer leaves its member at
  // the default.
  TiffStringProperty document(14206, 14207), page(14208, 14209);
  TiffIntProperty number(14210, 14211, 0, 32767, 0), count(14217, 14218, 0, 32767, 0);
  TiffDoubleProperty left(14212, 14213), top(14214, 14215);
  if (documentName) document.setValue(*documentName);
  if (pageName) page.setValue(*pageName);
  number.setValue(pageNumber);
  count.setValue(numPages);
  if (x) left.setValue(*x);
  if (y) top.setValue(*y);
  // The order is what the getters count on: names at 0 and 1, page number at 2, number of pages at
  // 3, position at 4 and 5. The list names its type because the members have different classes,
  // from which no common one could be deduced.
  for (Orvi::FormatCodecPropertyInterface* const member :
       std::initializer_list<Orvi::FormatCodecPropertyInterface*>{
           &document, &page, &number, &count, &left, &top})
    appendProperty(member);
}

// The name is filled in either way; false means that it is empty.
bool TiffPageInformation::getDocumentName(StringBuffer& name) const {
  memberOf<TiffStringProperty>(*this, 0).getValue(name);
  return !name.isZero();
}

bool TiffPageInformation::getPageName(StringBuffer& name) const {
  memberOf<TiffStringProperty>(*this, 1).getValue(name);
  return !name.isZero();
}

// The number is filled in either way. Page 0 and a number that was never set look the same, and
// both give false.
bool TiffPageInformation::getPageNumber(int& number) const {
  number = memberOf<TiffIntProperty>(*this, 2).getValue();
  return number != 0;
}

// One coordinate other than 0 is enough: 0 and 2.5 give true. Both are filled in even when the
// answer is false.
bool TiffPageInformation::getPosition(double& x, double& y) const {
  memberOf<TiffDoubleProperty>(*this, 4).getValue(x);
  memberOf<TiffDoubleProperty>(*this, 5).getValue(y);
  return x != 0 || y != 0;
}

// The information is read-only, so none of it goes into a file.
bool TiffPageInformation::write(tiff*) const { return false; }

// --- Sample format

TiffSampleFormatProperty::TiffSampleFormatProperty(SampleFormat format)
    : FormatCodecSampleFormatProperty(format) {
  loadTexts(14201, name_, description_);
  usage_ = settable;
}

bool TiffSampleFormatProperty::write(tiff* file) const {
  // Formats other than these three are declared as untyped data.
  int const format = value_ == UnsignedInteger ? SAMPLEFORMAT_UINT
                     : value_ == SignedInteger ? SAMPLEFORMAT_INT
                     : value_ == FloatingPoint ? SAMPLEFORMAT_IEEEFP
                                               : SAMPLEFORMAT_VOID;
  return TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, format) == 1;
}

// --- Members

TiffVoidProperty::TiffVoidProperty(int name, int description) {
  name_ = codecText(static_cast<unsigned int>(name));
  description_ = codecText(static_cast<unsigned int>(description));
  usage_ = readOnly;
  level_ = OrdinaryLevel;
}

TiffIntProperty::TiffIntProperty(unsigned int name, unsigned int description, int minimum,
                                 int maximum, int defaultValue)
    : FormatCodecIntProperty(minimum, maximum, defaultValue) {
  name_ = codecText(name);
  description_ = codecText(description);
}

TiffStringProperty::TiffStringProperty(unsigned int name, unsigned int description)
    : FormatCodecStringProperty(Orvi::AsciiStringBuffer(""), 1024) {
  name_ = codecText(name);
  description_ = codecText(description);
}

// Changes only the default; the current value stays.
void TiffStringProperty::setDefaultValue(StringBuffer const& text) {
  defaultValue_ = text;
}

// Isn't applied to the text already held.
void TiffStringProperty::setMaxStringBytes(int bytes) { maximumStringBytes_ = bytes; }

// Unless setLimits() is called, the range begins at 0 and excludes negative numbers.
TiffDoubleProperty::TiffDoubleProperty(unsigned int name, unsigned int description)
    : FormatCodecDoubleProperty(0, std::numeric_limits<double>::max(), 0) {
  name_ = codecText(name);
  description_ = codecText(description);
}

void TiffDoubleProperty::setDefaultValue(double value) { default_ = value; }

// Neither the order of the limits nor the current value is checked here, so a value set before may
// lie outside them.
void TiffDoubleProperty::setLimits(double minimum, double maximum) {
  minimum_ = minimum;
  maximum_ = maximum;
}
