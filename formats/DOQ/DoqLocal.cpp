/*
 * Turns a property id into a text number, and that into a name to hand out or to compare with.
 * nameText holds the one table behind both uses; an id without an entry gives 0, which the callers
 * here answer with false. String comparison is passed on to OrviFormatsUtility.
 */
#include "formats/DOQ/DoqLocal.h"

#include <iterator>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/OrviFormatsUtility.h"

// Indexed by the id itself: Quadrangle = 1 gives 16115 and CoordinateZone = 17 gives 16157, while
// Member = 18 is past the end. A new id needs its entry at its own place.
unsigned int DoqLocal::nameText(DoqFormatCodec::DoqPropertyId id) {
  constexpr unsigned int byId[] = {0,     16115, 16149, 16151, 16173, 16171,
                                   16175, 16121, 16183, 16145, 16137, 16139,
                                   16141, 16147, 16143, 16135, 16155, 16157};
  return id >= 0 && id < std::ssize(byId) ? byId[id] : 0;
}

bool DoqLocal::getPropertyName(DoqFormatCodec::DoqPropertyId id,
                               Orvi::StringBuffer& name) {
  unsigned int const text = nameText(id);
  if (text != 0) name = CodecSupport::codecText(text);
  return text != 0;
}

bool DoqLocal::isPropertyName(DoqFormatCodec::DoqPropertyId id,
                              Orvi::StringBuffer const& name) {
  unsigned int const text = nameText(id);
  return text != 0 && isSameString(CodecSupport::codecText(text), name);
}

bool DoqLocal::isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b) {
  return OrviFormatsUtility::isSameString(a, b);
}

int DoqLocal::strnicmp(wchar_t const* a, wchar_t const* b, int count) {
  return OrviFormatsUtility::strnicmp(a, b, count);
}
