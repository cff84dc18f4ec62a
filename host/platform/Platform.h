#pragma once

#include <string>
#include <string_view>
#include <vector>

/// What the host services need of the system.
namespace Platform {

/// Where page files go, the best place first: they can be large, and memory often stands
/// in for a disk in the last one. Sandboxes may have no other.
std::vector<std::string> temporaryFolders();
/// The model with every "%" replaced by a random hexadecimal digit.
std::string uniqueName(std::string model);
/// The language of the host's messages, like "de_DE.UTF-8" or "C".
std::string productLocale();
inline constexpr std::string_view defaultLocale = "en";
/// Whether the process only looks into files for the system's search.
bool isSearchImporter();
/// Whether this library is loaded with the host, and so stays until the process ends. To
/// be asked while it is loaded.
bool isLinkedToHost();

/// Null when it can't be loaded.
void* loadModule(std::string const& path);
/// Null when there is none of that name.
void* findEntry(void* module, char const* name);
void unloadModule(void* module);

}  // namespace Platform
