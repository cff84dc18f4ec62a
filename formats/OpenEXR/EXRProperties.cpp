/*
 * Defines how the properties of OpenEXR frames are built and copied. Each clone is a new object of
 * the same class, made by its copy constructor and answered as the general property type.
 */
#include "formats/OpenEXR/EXRProperties.h"

#include "formats/OpenEXR/EXRFormatCodec.h"

using Property = Orvi::FormatCodecPropertyInterface;

Property* EXRFrameType::clone() const { return new EXRFrameType(*this); }
Property* EXRFrameUsage::clone() const { return new EXRFrameUsage(*this); }
Property* EXRDisplayWindow::clone() const { return new EXRDisplayWindow(*this); }
Property* EXRFrameName::clone() const { return new EXRFrameName(*this); }
Property* EXRChromaticities::clone() const { return new EXRChromaticities(*this); }

EXRFrameName::EXRFrameName(char const* name) : EXRProperty(FrameNameId) {
  // A null name is passed over, so the property then keeps the name it starts with.
  if (name) frameName_ = name;
}

EXRChromaticities::EXRChromaticities(Vector2f const& red, Vector2f const& green,
                                     Vector2f const& blue, Vector2f const& white)
    : EXRProperty(ChromaticitiesId),
      red_(red),
      green_(green),
      blue_(blue),
      white_(white) {}

// RedFirst goes to the base whatever `value` is; only `value` differs between objects.
ExrChannelOrderProperty::ExrChannelOrderProperty(ChannelOrder value)
    : CodecProperty({.nameText = EXRFormatCodec::ChannelOrderText,
                     .descriptionText = EXRFormatCodec::ChannelOrderDescriptionText},
                    RedFirst, value) {}
