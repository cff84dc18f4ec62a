/*
 * Tells the kind, name, unit and base of the system behind an EPSG code. find() turns away what is
 * out of range, then looks into a map that all threads share, and only for a new code asks
 * libgeotiff, which consults PROJ's database. If the code is found as neither kind of system,
 * ranges of numbers and a table of units give an estimate. Whatever comes out is kept, failures
 * too, so later calls get the same answer.
 */
#include "formats/TIFF/EpsgSystem.h"

#include <geo_normalize.h>
#include <geovalues.h>
#include <proj.h>

#include <algorithm>
#include <iterator>
#include <map>
#include <memory>
#include <mutex>

namespace {

struct ContextDeleter {
  void operator()(PJ_CONTEXT* context) const noexcept { proj_context_destroy(context); }
};

// Only decides what is tried first and what guess() assumes: 4326 falls in here, 3857 and 32633
// among the projected ones below.
bool isUsuallyGeographic(int code) { return code >= 4000 && code < 5000; }

bool isUsuallyProjected(int code) {
  return (code >= 2000 && code < 4000) || (code >= 20000 && code < 32767);
}

bool lookUp(PJ_CONTEXT* context, int code, bool asGeographic, EpsgSystem& system) {
  char* name = nullptr;
  short unit = 0, base = 0;
  bool const isKnown =
      asGeographic ? GTIFGetGCSInfoEx(context, code, &name, nullptr, nullptr, &unit)
                   : GTIFGetPCSInfoEx(context, code, &name, nullptr, &unit, &base);
  // Written only on success, so a failed try leaves the caller's value as it was. The casts undo
  // the sign of a short: a code of 40000 would arrive as -25536.
  if (isKnown)
    system = {asGeographic ? EpsgSystem::Geographic : EpsgSystem::Projected,
              name ? name : "", static_cast<unsigned short>(unit),
              static_cast<unsigned short>(base)};
  GTIFFreeMemory(name);
  return isKnown;
}

/// Projected systems that don't count in metres, geographic ones that don't count in
/// degrees.
struct UnitRange {
  // Both ends belong to the range.
  int first, last, unit;
};
constexpr UnitRange unusualUnits[] = {
    {2066, 2066, 9039},   {2136, 2136, 9094},   {2155, 2155, 9003},
    {2159, 2160, 9094},   {2194, 2194, 9003},   {2204, 2204, 9003},
    {2222, 2224, 9002},   {2225, 2250, 9003},   {2251, 2253, 9002},
    {2254, 2255, 9003},   {2256, 2256, 9002},   {2257, 2264, 9003},
    {2265, 2266, 9002},   {2267, 2268, 9003},   {2269, 2270, 9002},
    {2271, 2272, 9003},   {2273, 2273, 9002},   {2274, 2279, 9003},
    {2280, 2282, 9002},   {2283, 2289, 9003},   {2314, 2314, 9005},
    {2867, 2869, 9002},   {2870, 2895, 9003},   {2896, 2898, 9002},
    {2899, 2900, 9003},   {2901, 2901, 9002},   {2902, 2908, 9003},
    {2909, 2910, 9002},   {2911, 2912, 9003},   {2913, 2914, 9002},
    {2915, 2920, 9003},   {2921, 2923, 9002},   {2924, 2930, 9003},
    {3561, 3565, 9003},   {3991, 3992, 9003},   {4807, 4807, 9105},
    {4810, 4811, 9105},   {4816, 4816, 9105},   {4819, 4819, 9105},
    {4901, 4902, 9105},   {22300, 22300, 9036}, {24100, 24100, 9005},
    {24370, 24374, 9084}, {24382, 24382, 9084}, {24571, 24571, 9062},
    {26729, 26760, 9003}, {26766, 26787, 9003}, {26791, 26798, 9003},
    {26801, 26803, 9003}, {26811, 26813, 9003}, {27291, 27292, 9040},
    {29371, 29371, 9031}, {29373, 29373, 9031}, {29375, 29375, 9031},
    {29377, 29377, 9031}, {29379, 29379, 9031}, {29381, 29381, 9031},
    {29383, 29383, 9031}, {29385, 29385, 9031}, {29871, 29871, 9042},
    {29872, 29872, 9041}, {30200, 30200, 9039}, {32001, 32003, 9003},
    {32005, 32031, 9003}, {32033, 32058, 9003}, {32064, 32067, 9003},
    {32074, 32077, 9003},
};

// So 2230 gives 9003 and 4807 gives 9105, while 4326 and 32633, which are in none of the ranges,
// give degrees and metres.
int usualUnit(int code) {
  auto const range = std::ranges::find_if(unusualUnits, [code](UnitRange const& codes) {
    return codes.first <= code && code <= codes.last;
  });
  if (range != std::end(unusualUnits)) return range->unit;
  return isUsuallyGeographic(code) ? EpsgSystem::degree : EpsgSystem::metre;
}

/// A name like "PCS_WGS84_UTM_zone_33N" without what stands before the first underscore.
std::string nameOfValue(geokey_t key, int code) {
  std::string name = GTIFValueName(key, code);
  std::size_t const prefix = name.find('_');
  if (prefix == name.npos) return "";  // libgeotiff doesn't know the code
  name.erase(0, prefix + 1);
  std::ranges::replace(name, '_', ' ');
  return name;
}

/// What is known without PROJ's database.
EpsgSystem guess(int code) {
  // The base stays 0 here, and a code in neither range stays Unknown.
  if (isUsuallyGeographic(code))
    return {EpsgSystem::Geographic, nameOfValue(GeographicTypeGeoKey, code),
            usualUnit(code)};
  if (isUsuallyProjected(code))
    return {EpsgSystem::Projected, nameOfValue(ProjectedCSTypeGeoKey, code),
            usualUnit(code)};
  return {};
}

EpsgSystem lookUp(int code) {
  std::unique_ptr<PJ_CONTEXT, ContextDeleter> const context(proj_context_create());
  proj_log_level(context.get(), PJ_LOG_NONE);
  // The likely kind first: common codes are found without opening the database.
  bool const isGeographic = isUsuallyGeographic(code);
  EpsgSystem system;
  // The second try finds systems with unusual numbers, such as the geographic 7844.
  if (lookUp(context.get(), code, isGeographic, system) ||
      lookUp(context.get(), code, !isGeographic, system))
    return system;
  return guess(code);
}

}  // namespace

EpsgSystem const& EpsgSystem::find(int code) {
  // These objects are never destroyed, so the references that are returned hold to the end of the
  // process, even in destructors of static objects.
  static auto& none = *new EpsgSystem;
  if (code <= 0 || code >= KvUserDefined) return none;
  static auto& lock = *new std::mutex;
  static auto& known = *new std::map<int, EpsgSystem>;  // under lock
  // Held during the lookup too, so threads that ask for the same new code at once cause a single
  // lookup. The result can be read without the lock, because a map's nodes don't move when others
  // are added.
  std::lock_guard const guard(lock);
  auto found = known.find(code);
  if (found == known.end()) found = known.emplace(code, lookUp(code)).first;
  return found->second;
}
