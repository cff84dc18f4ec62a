/*
 * Gathers what a NITF file tells about one frame into a list of properties. createIterator finds
 * the frame and its band, then runs the append functions one after another on the same list, so
 * their order is the order of the list. Each takes values from the file header, the image header
 * or the data set and wraps them in a short-lived property together with its facts: id, level and
 * whether it is required. Fields of the whole file are marked with the file level and appear in
 * the list of each frame.
 */
#include "formats/NITF/NITFPropertySetIterator.h"

#include <bit>
#include <memory>
#include <string>
#include <vector>

#include "core/model/RgbColor.h"
#include "formats/NITF/NITFCorrelation.h"
#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFProperties.h"

namespace {

using enum NITFProperty::NITFPropertyId;
using CodecSupport::intOf;
using NITFUtil::StringListGetValue;
using Color = Orvi::FormatCodecColorProperty;
using Facts = NITFPropertyFacts;
using Image = NITFImageHeader;
using List = NITFPropertySetIterator;

// Numbers handed over in the facts themselves, for members whose id has no name in the table:
// CategoryValue, and NoId for the two entry colours.
constexpr unsigned int categoryDescriptionText = 24184;
constexpr unsigned int firstCategoryText = 24185;
constexpr unsigned int firstEntryText = 24162;
constexpr unsigned int secondEntryText = 24164;

Facts ofFile(NITFProperty::NITFPropertyId id) {
  return {.id = id, .level = Facts::fileLevel};
}

// For fields that are listed only when the image has something to show for them.
Facts ifPresent(NITFProperty::NITFPropertyId id) {
  return {.id = id, .isRequired = false};
}

// Callers pass temporaries and locals, so the address is good only during this call and must not
// be relied on later.
void append(List& list, Orvi::FormatCodecPropertyInterface const& property) {
  list.appendProperty(&property);
}

void AppendStringProp(List& list, char const* text, Facts const& facts,
                      bool isMultiLine = false) {
  append(list, NITFStringProperty(Orvi::AsciiStringBuffer(text), facts, isMultiLine));
}

void AppendIntProp(List& list, int value, Facts const& facts) {
  append(list, NITFIntProperty(value, facts));
}

void AppendDoubleProp(List& list, double value, Facts const& facts) {
  append(list, NITFDoubleProperty(value, facts));
}

void AppendDateTimeProp(List& list, char const* text, Facts const& facts) {
  append(list, NITFDateTimeProperty(Orvi::AsciiStringBuffer(text), facts));
}

void AppendPointProp(List& list, double x, double y, Facts const& facts) {
  append(list, NITFPointProperty(x, y, facts));
}

// Taking the base class by reference lets file and frame colours share these steps and still reach
// the list as their own type. The colour has to be wrapped in a 32-bit pixel because setColor
// works on pixels.
void appendColored(List& list, Color&& property, Orvi::RgbColor color) {
  Orvi::ImagePixel pixel(Orvi::DataModelAttributes::PixelData32);
  pixel.set(color);
  property.setColor(pixel, property.getType());
  append(list, property);
}

void AppendFileColorProp(List& list, Color::ColorType type, Orvi::RgbColor color,
                         Facts const& facts) {
  appendColored(list, NITFFileColorProperty(type, facts), color);
}

void AppendColorProp(List& list, Color::ColorType type, Orvi::RgbColor color,
                     Facts const& facts) {
  appendColored(list, NITFColorProperty(type, facts), color);
}

void AppendVoidProp(NITFExclusivePropertySet& set, Facts const& facts) {
  NITFVoidProperty member(facts);
  set.appendProperty(&member);
}

void appendFileFields(List& list, NITFFileHeader const& file) {
  auto const field = [&](char const* name) {
    return StringListGetValue(file.getMetadata(), name);
  };
  AppendStringProp(list, file.getVersion(), ofFile(FileVersion));
  AppendIntProp(list, intOf(field("NITF_CLEVEL")), ofFile(ComplexityLevel));
  AppendStringProp(list, field("NITF_OSTAID"), ofFile(OriginatingStation));
  AppendDateTimeProp(list, field("NITF_FDT"), ofFile(FileDateTime));
  if (std::string_view const levels = field("NITF_FBKGC"); !levels.empty()) {
    // Each level takes three characters and one separator follows it, so level i starts at 4 * i:
    // "255,128,000" is cut at 0, 4 and 8 into "255", "128" and "000".
    auto const level = [&](int i) { return intOf(levels.substr(4 * i, 3)); };
    AppendFileColorProp(list, Color::BackgroundColor,
                        Orvi::RgbColor(level(0), level(1), level(2)),
                        ofFile(FileBackgroundColor));
  }
  AppendStringProp(list, field("NITF_ONAME"), ofFile(OriginatorName));
  AppendStringProp(list, field("NITF_OPHONE"), ofFile(OriginatorPhone));
  AppendIntProp(list, file.getSegmentCount(NITFLocal::ImageSegment),
                ofFile(ImageSegmentCount));
}

// The members all have the id CategoryValue and one description; only the name's number tells them
// apart, 24185 for member 0, 24186 for member 1 and so on. The selection is an index, so members
// must be appended in the order of the numbers that getICAT gives, and before the selection is
// made.
void appendCategory(List& list, Image const& image) {
  NITFExclusivePropertySet categories({ImageCategory});
  for (unsigned int i = 0; i < Image::numCategories; ++i)
    AppendVoidProp(categories, {.id = CategoryValue,
                                .nameText = firstCategoryText + i,
                                .descriptionText = categoryDescriptionText});
  categories.setSelectedIndex(image.getICAT());
  append(list, categories);
}

/// `band` is null for a frame in colour.
void appendIdentity(List& list, Image const& image, NITFBandInfo const* band) {
  auto const field = [&](char const* name) {
    return StringListGetValue(image.getMetadata(), name);
  };
  // A frame made from a single band shows what that band stands for; a colour frame has no band
  // and falls back on the representation of the whole image, which is also listed separately
  // below.
  AppendStringProp(list, band ? band->representation.c_str() : image.getIREPChar(),
                   {FrameRepresentation});
  AppendIntProp(list, image.getSegmentIndex(), {ImageSegmentIndex});
  AppendDateTimeProp(list, field("NITF_IDATIM"), {ImageDateTime});
  AppendStringProp(list, field("NITF_IID1"), {ImageIdentifier1});
  AppendStringProp(list, field("NITF_IID2"), {ImageIdentifier2});
  AppendStringProp(list, field("NITF_TGTID"), {TargetIdentifier});
  AppendStringProp(list, image.getIREPChar(), {ImageRepresentation});
  appendCategory(list, image);
  AppendIntProp(list, image.getNumComments(), {CommentCount});
  if (image.getNumComments() > 0)
    AppendStringProp(list, image.getComments(), ifPresent(Comments));
}

void appendLayout(List& list, Image const& image, NITFDataSet const& dataSet) {
  AppendStringProp(list, image.getIC(), {ImageCompression});
  // Looks at the first character: an empty rate gets no property at all instead of an empty one.
  if (*image.getCOMRAT())
    AppendStringProp(list, image.getCOMRAT(), ifPresent(CompressionRate));
  AppendIntProp(list, image.getBlocksPerRow(), {BlocksPerRow});
  AppendIntProp(list, image.getBlocksPerColumn(), {BlocksPerColumn});
  AppendIntProp(list, image.getBlockWidth(), {BlockWidth});
  AppendIntProp(list, image.getBlockHeight(), {BlockHeight});
  AppendIntProp(list, image.getABPP(), {ActualBitsPerPixel});
  AppendIntProp(list, image.getBitsPerSample(), {BitsPerSample});
  AppendIntProp(list, image.getDisplayLevel(), {DisplayLevel});
  // The header gives the display level of the image this one is attached to, while the property
  // wants a frame, so the level is first turned into that frame's index.
  append(list, NITFAttachmentLevel(
                   NITFAttachmentLevel::NoAssociation,
                   dataSet.getFrameIndexFromDisplayLevel(image.getAttachmentLevel()),
                   {AttachmentLevel}));
  // The column is x and the row is y, so the column goes first.
  AppendPointProp(list, image.getImageLocationColumn(), image.getImageLocationRow(),
                  {ImageLocation});
  AppendDoubleProp(list, image.getMagnification(), {Magnification});
  // The mode is a single character and needs a terminated text around it; the temporary string
  // lasts until the call is over.
  AppendStringProp(list, std::string(1, image.getIMODEChar()).c_str(), {ImageMode});
}

// Lists the two colours of a one-bit frame, entry 0 as background and entry 1 as foreground. It
// needs a colour map of exactly two entries; `band` is tested before its entries are counted,
// since it may be null.
void appendBitColors(List& list, Image const& image, NITFBandInfo const* band) {
  if (image.getBitsPerSample() != 1 || image.getIREP() != Image::RgbLut || !band ||
      band->numEntries != 2)
    return;
  auto const appendEntry = [&](int entry, Color::ColorType type, unsigned int nameText) {
    AppendColorProp(
        list, type,
        {band->lookUp(0, entry), band->lookUp(1, entry), band->lookUp(2, entry)},
        {.id = NoId, .isRequired = false, .nameText = nameText});
  };
  appendEntry(0, Color::BackgroundColor, firstEntryText);
  appendEntry(1, Color::ForegroundColor, secondEntryText);
}

// Types other than signed integer and real are listed as unsigned integer.
void appendSampleFormat(List& list, Image const& image) {
  int const type = image.getPVType();
  append(list,
         NITFSampleFormat(type == Image::SignedInteger ? NITFSampleFormat::SignedInteger
                          : type == Image::Real        ? NITFSampleFormat::FloatingPoint
                                                : NITFSampleFormat::UnsignedInteger));
}

// `type` must name the C++ type of `value`, which is why the callers cast the value to exactly
// that type first.
template <typename Value>
void appendNoData(List& list, NITFVoidData::DataType type, Value value) {
  NITFVoidData property;
  property.setDataType(type);
  property.setValue(value);
  append(list, property);
}

/// The pad code has the bits of a pixel.
void appendNoData(List& list, Image const& image) {
  // hasNoData is used as a number of bits and rounded up to bytes: 12 bits make 2 bytes, 1 bit
  // makes 1. With 0 bits no case below applies, and nothing is listed.
  int const bytes = (image.hasNoData() + 7) / 8;
  int const type = image.getPVType();
  bool const isInteger = type == Image::Integer || type == Image::SignedInteger;
  std::uint64_t const code = image.getNoDataValue();
  // Real pixels have their bits reinterpreted, not their number converted: the 4-byte code
  // 0x3F800000 is 1.0. Signed 8-byte codes pass through int64_t first, so that one with all bits
  // set becomes -1 and not about 1.8e19. A real of a size other than 4 or 8 bytes is not listed.
  if (bytes == 8)
    appendNoData(list, NITFVoidData::DoubleType,
                 type == Image::Real ? std::bit_cast<double>(code)
                 : type == Image::SignedInteger
                     ? static_cast<double>(static_cast<std::int64_t>(code))
                     : static_cast<double>(code));
  else if (bytes == 4 && type == Image::Real)
    appendNoData(list, NITFVoidData::FloatType,
                 std::bit_cast<float>(static_cast<std::uint32_t>(code)));
  else if (bytes == 4 && isInteger)
    appendNoData(list, NITFVoidData::IntType, static_cast<int>(code));
  else if (bytes > 0 && isInteger)
    appendNoData(list, NITFVoidData::ShortType, static_cast<short>(code));
}

// Text segments belong to the file, so no frame is asked for: the lists of all frames get the same
// texts, read anew for each list.
void appendTexts(List& list, NITFDataSet const& dataSet) {
  // Sized before the call, because getTextSegments writes into the vector's storage and is told
  // its length.
  std::vector<int> segments(
      dataSet.getFileHeader()->getSegmentCount(NITFLocal::TextSegment));
  dataSet.getTextSegments(segments.data(), static_cast<int>(segments.size()));
  for (int const segment : segments) {
    NITFText const* const text = dataSet.getText(segment);
    // A segment without a text is passed over, and the others are still listed.
    if (!text) continue;
    std::string body(static_cast<std::size_t>(text->getLength()), '\0');
    dataSet.ReadText(text, body.data());  // what the file lacks stays 0, and ends it
    // Id and title become lines of their own ahead of the body, so that one property carries the
    // whole segment; this is why it is marked as multi-line.
    std::string const whole =
        std::string(text->getTEXTID()) + "\r\n" + text->getTXTITL() + "\r\n" + body;
    AppendStringProp(list, whole.c_str(),
                     {.id = TextSegment, .isRequired = false, .level = Facts::fileLevel},
                     true);
  }
}

// Each extension is listed only if its reader finds it for this frame. The holders and structs are
// declared inside the conditions, so they outlive the making and appending of the property that is
// built from them.
void appendExtensionsAndTexts(List& list, NITFDataSet const& dataSet, int frame) {
  if (NITFUtil::StringList const fields(dataSet.ReadUSE00A(frame)); fields.get())
    append(list, NITFUSE00AProperty(fields.get()));
  if (NITFUtil::StringList const fields(dataSet.ReadSTDIDC(frame)); fields.get())
    append(list, NITFSTDIDCProperty(fields.get()));
  if (NITFICHIPBInfo chip; dataSet.ReadICHIPB(frame, &chip))
    append(list, NITFICHIPBProperty(&chip));
  appendTexts(list, dataSet);
  if (NITFRPC00BInfo polynomials; dataSet.ReadRPC00B(frame, &polynomials))
    append(list, NITFRPC00BProperty(&polynomials));
}

// With both correlations present, the rational one is listed alone and then again in a set with
// the corner one, which doesn't appear by itself. With only one present, that one is listed
// without a set; with none, nothing is.
void appendCorrelations(List& list, NITFDataSet const& dataSet, int frame) {
  using Correlation = std::unique_ptr<NITFCorrelation>;
  // Both objects belong to this function and are deleted when it returns, after the list has been
  // given them.
  Correlation const rational(NITFCorrelation::createCorrelationRPC00B(&dataSet, frame));
  Correlation const corner(NITFCorrelation::createCorrelation(&dataSet, frame));
  if (rational) append(list, *rational);
  if (rational && corner) {
    NITFCorrelationSet both;
    both.appendProperty(rational.get());
    both.appendProperty(corner.get());
    append(list, both);
  } else if (corner) {
    append(list, *corner);
  }
}

}  // namespace

// A null data set and an unknown frame both give null. The caller owns the list it gets.
NITFPropertySetIterator* NITFPropertySetIterator::createIterator(
    NITFDataSet const* dataSet, int frame) {
  Image const* const image = dataSet ? dataSet->getFrame(frame) : nullptr;
  if (!image) return nullptr;
  // A negative index means that the frame has no single band, as with a colour frame; `band` is
  // then null, and the functions below must allow for that.
  int const bandIndex = dataSet->getBand(frame);
  NITFBandInfo const* const band =
      bandIndex >= 0 ? &image->getBandInfo()[bandIndex] : nullptr;

  // Held by a smart pointer until it is complete, so that an exception in one of the steps doesn't
  // leak it.
  auto list = std::make_unique<List>();
  appendFileFields(*list, *dataSet->getFileHeader());
  appendIdentity(*list, *image, band);
  appendLayout(*list, *image, *dataSet);
  appendBitColors(*list, *image, band);
  appendSampleFormat(*list, *image);
  appendNoData(*list, *image);
  appendExtensionsAndTexts(*list, *dataSet, frame);
  appendCorrelations(*list, *dataSet, frame);
  return list.release();
}
