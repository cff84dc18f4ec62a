#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "formats/TIFF/TiffProperty.h"

struct _TIFFField;

/// A tag that has no property class of its own, as it lies in the file.
class TiffPrivateTag : public Orvi::FormatCodecPropertyInterface, public TiffProperty {
 public:
  /// The field types of TIFF files.
  enum TiffDataType : std::int32_t {
    NoType = 0,
    Byte = 1,
    Ascii = 2,
    Short = 3,
    Long = 4,
    Rational = 5,  // its items are floats
    SByte = 6,
    Undefined = 7,
    SShort = 8,
    SLong = 9,
    SRational = 10,  // its items are floats
    Float = 11,
    Double = 12,
  };

  TiffPrivateTag(unsigned short tag, TiffDataType type);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffPrivateTag(*this);
  }
  /// False for tags that aren't private, and where libtiff knows the tag with another
  /// type or count.
  bool write(tiff* file) const override;

  TiffDataType dataType() const { return type_; }
  unsigned short tagId() const { return tag_; }
  unsigned int numItems() const { return numItems_; }
  unsigned int numDataBytes() const { return static_cast<unsigned int>(bytes_.size()); }

  /// The items must have the size of the data type: else nothing changes and the answer
  /// is false.
  template <typename Item>
  bool setValue(Item const* items, unsigned int count) {
    return store(items, count, sizeof(Item));
  }
  /// Copies at most `count` items, which must have the size of the data type.
  template <typename Item>
  bool getValue(Item* items, unsigned int count) const {
    return copy(items, count, sizeof(Item));
  }

 private:
  friend class TiffPrivateTagHandler;

  bool store(void const* items, unsigned int count, std::size_t itemBytes);
  bool copy(void* items, unsigned int count, std::size_t itemBytes) const;

  TiffDataType type_;
  unsigned int numItems_ = 0;
  std::vector<std::uint8_t> bytes_;  // whole items
  unsigned short tag_;
};

/// A value as libtiff hands it out, and what libtiff knows about its tag.
struct TIFFTagValue {
  _TIFFField const* info;
  std::uint32_t count;
  void const* value;
};

/// Private tags are asked for by names like "$TIFF_Private_Tag#33535".
class TiffPrivateTagHandler {
 public:
  static constexpr char mscszPrefix[] = "$TIFF_Private_Tag#";
  static constexpr char mscszPrefixFormat[] = "$TIFF_Private_Tag#%05d";
  static constexpr int mscnTagWidth = 5;

  static void getPrivateTagName(unsigned short tag, Orvi::StringBuffer& name);
  static bool isPrivateTag(Orvi::StringBuffer const& name);
  /// 0 for other names.
  static unsigned short tagId(Orvi::StringBuffer const& name);

  // The caller owns the tag; null when there is none.
  /// Of the first directory of the file at `path`.
  static TiffPrivateTag* getTag(Orvi::StringBuffer const& path,
                                Orvi::StringBuffer const& name);
  /// Of the file's current directory.
  static TiffPrivateTag* getTag(tiff* file, Orvi::StringBuffer const& name);
  static TiffPrivateTag* createTag(TIFFTagValue value);
};

/// The pixel value that means "no data": the text of a private tag.
class TiffVoidDataProperty : public Orvi::FormatCodecVoidDataProperty {
 public:
  static constexpr unsigned short tag = 42113;
  /// The value that the file's current directory names.
  static std::optional<double> valueIn(tiff* file);

  TiffVoidDataProperty();
  /// With the value of any format's. There is no type for unsigned 16-bit samples: they
  /// have 65535 as -1.
  TiffVoidDataProperty(FormatCodecVoidDataProperty const& other, bool isUnsigned);

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new TiffVoidDataProperty(*this);
  }
  /// Refuses NoType and DoubleType.
  bool setDataType(DataType type) override;
  virtual bool write(tiff* file) const;
};
