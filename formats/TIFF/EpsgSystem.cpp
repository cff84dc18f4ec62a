#include "formats/TIFF/EpsgSystem.h"

#include <geo_normalize.h>
#include <proj.h>

#include <map>
#include <memory>
#include <mutex>

namespace {

struct ContextDeleter {
  void operator()(PJ_CONTEXT* context) const noexcept { proj_context_destroy(context); }
};

bool isUsuallyGeographic(int code) { return code >= 4000 && code < 5000; }

bool isUsuallyProjected(int code) {
  return (code >= 2000 && code < 4000) || (code >= 20000 && code < 32767);
}

bool lookUp(PJ_CONTEXT* context, int code, bool asGeographic, EpsgSystem& system) {
  char* name = nullptr;
  short unit = 0;
  bool const isKnown =
      asGeographic ? GTIFGetGCSInfoEx(context, code, &name, nullptr, nullptr, &unit)
                   : GTIFGetPCSInfoEx(context, code, &name, nullptr, &unit, nullptr);
  if (isKnown)
    system = {asGeographic ? EpsgSystem::Geographic : EpsgSystem::Projected,
              name ? name : "", static_cast<unsigned short>(unit)};
  GTIFFreeMemory(name);
  return isKnown;
}

EpsgSystem lookUp(int code) {
  std::unique_ptr<PJ_CONTEXT, ContextDeleter> const context(proj_context_create());
  proj_log_level(context.get(), PJ_LOG_NONE);
  // The likely kind first: common codes are found without opening the database.
  bool const isGeographic = isUsuallyGeographic(code);
  EpsgSystem system;
  if (lookUp(context.get(), code, isGeographic, system) ||
      lookUp(context.get(), code, !isGeographic, system))
    return system;
  if (isGeographic) return {EpsgSystem::Geographic, "", EpsgSystem::degree};
  if (isUsuallyProjected(code)) return {EpsgSystem::Projected, "", EpsgSystem::metre};
  return {};
}

}  // namespace

EpsgSystem const& EpsgSystem::find(int code) {
  static auto& lock = *new std::mutex;
  static auto& known = *new std::map<int, EpsgSystem>;  // under lock
  std::lock_guard const guard(lock);
  auto found = known.find(code);
  if (found == known.end()) found = known.emplace(code, lookUp(code)).first;
  return found->second;
}
