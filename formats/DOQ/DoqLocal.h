#pragma once

#include "core/base/StringBuffer.h"
#include "formats/DOQ/DoqFormatCodec.h"

/// The names of DOQ properties. A description has the number after its name.
class DoqLocal {
 public:
  /// Of what has no DoqPropertyId of its own.
  enum Text : unsigned int {
    NationText = 16117,
    StateText = 16119,
    NorthwestText = 16123,
    SoutheastText = 16125,
    QuadrangleNameText = 16131,
    QuadrantText = 16133,
    DatumNameText = 16153,
    OriginText = 16159,
    // These four are their own descriptions.
    NWCornerText = 16163,
    NECornerText = 16165,
    SECornerText = 16167,
    SWCornerText = 16169,
    PrimaryCorrelationText = 16177,
    ImageIdText = 16179,
    ImageDateText = 16181,
    SourceImageText = 16185,
    CorrelationSetText = 16187,
    SecondaryCorrelationText = 16189,
  };

  /// 0 for an identifier without a name.
  static unsigned int nameText(DoqFormatCodec::DoqPropertyId id);
  /// False, and `name` stays, for an identifier without one.
  static bool getPropertyName(DoqFormatCodec::DoqPropertyId id, Orvi::StringBuffer& name);
  static bool isPropertyName(DoqFormatCodec::DoqPropertyId id,
                             Orvi::StringBuffer const& name);
  /// Equal texts of the same character width.
  static bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);
  /// 0 when the first `count` characters are the same but for case, else -1.
  static int strnicmp(wchar_t const* a, wchar_t const* b, int count);
};
