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

/// Where GeoTIFF has most codes of each kind.
EpsgSystem::Kind kindByRange(int code) {
  if (code >= 4000 && code < 5000) return EpsgSystem::Geographic;
  if ((code >= 2000 && code < 4000) || (code >= 20000 && code < 32767))
    return EpsgSystem::Projected;
  return EpsgSystem::Unknown;
}

bool lookUp(PJ_CONTEXT* context, int code, EpsgSystem::Kind kind, EpsgSystem& system) {
  char* name = nullptr;
  short unit = 0;
  bool const isKnown =
      kind == EpsgSystem::Geographic
          ? GTIFGetGCSInfoEx(context, code, &name, nullptr, nullptr, &unit)
          : GTIFGetPCSInfoEx(context, code, &name, nullptr, &unit, nullptr);
  if (isKnown) system = {kind, name ? name : "", static_cast<unsigned short>(unit)};
  GTIFFreeMemory(name);
  return isKnown;
}

EpsgSystem lookUp(int code) {
  std::unique_ptr<PJ_CONTEXT, ContextDeleter> const context(proj_context_create());
  proj_log_level(context.get(), PJ_LOG_NONE);
  // The likely kind first: common codes are found without opening the database.
  auto const likely = kindByRange(code);
  auto const other =
      likely == EpsgSystem::Geographic ? EpsgSystem::Projected : EpsgSystem::Geographic;
  EpsgSystem system;
  if (!lookUp(context.get(), code, likely, system) &&
      !lookUp(context.get(), code, other, system)) {
    system.kind = likely;
    if (likely != EpsgSystem::Unknown)
      system.unit =
          likely == EpsgSystem::Geographic ? EpsgSystem::degree : EpsgSystem::metre;
  }
  return system;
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
