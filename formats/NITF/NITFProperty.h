#pragma once

#include <cstdint>

#include "core/base/StringBuffer.h"

/// The second base of the codec's properties: it tells which field one stands for,
/// whatever its kind of value.
class NITFProperty {
 public:
  enum NITFPropertyId : std::int32_t {
    NoId = 0,
    FileVersion = 1,
    ComplexityLevel = 2,
    OriginatingStation = 3,
    FileDateTime = 4,
    /// It has a name, but no property carries it.
    FileTitle = 5,
    FileBackgroundColor = 6,
    OriginatorName = 7,
    OriginatorPhone = 8,
    ImageSegmentCount = 9,
    FrameRepresentation = 10,
    ImageSegmentIndex = 11,
    ImageDateTime = 12,
    ImageIdentifier1 = 13,
    ImageIdentifier2 = 14,
    TargetIdentifier = 15,
    ImageRepresentation = 16,
    ImageCategory = 17,
    CommentCount = 18,
    Comments = 19,
    ImageMode = 20,
    ImageCompression = 21,
    CompressionRate = 22,
    BlocksPerRow = 23,
    BlocksPerColumn = 24,
    BlockWidth = 25,
    BlockHeight = 26,
    ActualBitsPerPixel = 27,
    BitsPerSample = 28,
    DisplayLevel = 29,
    AttachmentLevel = 30,
    ImageLocation = 31,
    Magnification = 32,
    RPC00B = 33,
    USE00A = 34,
    STDIDC = 35,
    ICHIPB = 36,
    CategoryValue = 37,
    Transparency = 38,
    NoDataValue = 39,
    CornerCorrelation = 40,
    RationalCorrelation = 41,
    ValueFormat = 42,
    Association = 43,
    TextSegment = 44,
  };

  explicit NITFProperty(NITFPropertyId id) : id_(id) {}
  virtual ~NITFProperty() = default;

  virtual NITFPropertyId getNITFPropertyId() const { return id_; }

 private:
  NITFPropertyId id_;
};

namespace NITFLocal {

/// The number of a property's name; that of its description is the next one.
unsigned int nameTextOf(NITFProperty::NITFPropertyId id);
/// False, and `name` stays, for a property that can't be asked for by name.
bool getPropertyName(NITFProperty::NITFPropertyId id, Orvi::StringBuffer& name);
bool isPropertyName(NITFProperty::NITFPropertyId id, Orvi::StringBuffer const& name);
/// Texts of 8 bits equal only one another, wider ones only those of their own type.
bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);

}  // namespace NITFLocal
