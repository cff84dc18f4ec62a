/*
 * Describes an OpenEXR frame through small property objects: kind of picture, use, display window,
 * channel name, chromaticities and channel order. The first five inherit both the toolkit's
 * property interface and a base that holds a numeric id. Code that walks a property set can
 * therefore cast from the interface across to that base, read the id, and then cast to the
 * concrete class. Values are set in the constructors and can only be read afterwards.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/base/Point2d.h"
#include "core/property/FormatCodecChannelOrderProperty.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/CodecProperty.h"

class EXRPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// What tells the properties of this format apart: they have neither identifier nor name.
class EXRProperty {
 public:
  // Each id is passed up by exactly one class below, and a reader picks its cast by it, so a new
  // class needs an id of its own.
  enum EXRId : std::int32_t {
    FrameTypeId = 0,
    FrameUsageId = 1,
    DisplayWindowId = 2,
    FrameNameId = 3,
    ChromaticitiesId = 4,
  };

  // Being virtual, this makes the base polymorphic, which a dynamic_cast to or from it requires.
  virtual ~EXRProperty() = default;
  virtual int getEXRId() const { return id_; }

 protected:
  explicit EXRProperty(EXRId id) : id_(id) {}

 private:
  EXRId id_;
};

class EXRFrameType : public Orvi::FormatCodecPropertyInterface, public EXRProperty {
 public:
  enum ExrFrameType : std::int32_t {
    Image = 0,
    CubeMap = 1,
    LatLongMap = 2,
    SingleChannel = 3,
  };

  explicit EXRFrameType(ExrFrameType type) : EXRProperty(FrameTypeId), type_(type) {}

  FormatCodecPropertyInterface* clone() const override;
  ExrFrameType getFrameType() const { return type_; }

 private:
  ExrFrameType type_;
};

class EXRFrameUsage : public Orvi::FormatCodecPropertyInterface, public EXRProperty {
 public:
  enum ExrFrameUsage : std::int32_t { OtherData = 0, Colour = 1, Depth = 2 };

  explicit EXRFrameUsage(ExrFrameUsage usage)
      : EXRProperty(FrameUsageId), frameUsage_(usage) {}

  FormatCodecPropertyInterface* clone() const override;
  ExrFrameUsage getFrameUsage() const { return frameUsage_; }

 private:
  ExrFrameUsage frameUsage_;
};

/// In the file's pixel coordinates; both corners belong to it.
class EXRDisplayWindow : public Orvi::FormatCodecPropertyInterface, public EXRProperty {
 public:
  EXRDisplayWindow(Orvi::Point2d const& minimum, Orvi::Point2d const& maximum)
      : EXRProperty(DisplayWindowId), minimum_(minimum), maximum_(maximum) {}

  FormatCodecPropertyInterface* clone() const override;
  Orvi::Point2d const& getMinimum() const { return minimum_; }
  Orvi::Point2d const& getMaximum() const { return maximum_; }

 private:
  // As both corners count, the width is maximum minus minimum plus one: x from 0 to 1919 spans
  // 1920 pixels.
  Orvi::Point2d minimum_, maximum_;
};

/// The channel of a frame that has only one.
class EXRFrameName : public Orvi::FormatCodecPropertyInterface, public EXRProperty {
 public:
  /// Null is no text, here and below.
  explicit EXRFrameName(char const* name);

  FormatCodecPropertyInterface* clone() const override;
  // The pointer leads into this object's own string, so it must not be used after the object is
  // gone.
  char const* getFrameName() const { return frameName_ ? frameName_->c_str() : nullptr; }

 private:
  std::optional<std::string> frameName_;
};

// Keeps Imath types out of this header; EXRReadFile.cpp converts from Imath::V2f.
struct Vector2f {
  float x = 0, y = 0;
};

/// CIE x and y of the primaries and of white.
class EXRChromaticities : public Orvi::FormatCodecPropertyInterface, public EXRProperty {
 public:
  EXRChromaticities(Vector2f const& red, Vector2f const& green, Vector2f const& blue,
                    Vector2f const& white);

  FormatCodecPropertyInterface* clone() const override;
  Vector2f const& getRed() const { return red_; }
  Vector2f const& getGreen() const { return green_; }
  Vector2f const& getBlue() const { return blue_; }
  Vector2f const& getWhite() const { return white_; }

 private:
  Vector2f red_, green_, blue_, white_;
};

// Has no EXR id, since it derives from a property that the toolkit itself knows by identifier.
class ExrChannelOrderProperty
    : public CodecSupport::CodecProperty<ExrChannelOrderProperty,
                                         Orvi::FormatCodecChannelOrderProperty> {
 public:
  explicit ExrChannelOrderProperty(ChannelOrder value);
};
