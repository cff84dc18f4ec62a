#include "host/platform/Platform.h"

#include <dlfcn.h>
#include <unistd.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <random>

namespace Platform {

namespace {

constexpr std::string_view hexadecimal = "0123456789abcdef";

}  // namespace

std::vector<std::string> temporaryFolders() {
  char const* const folder = std::getenv("TMPDIR");
  if (folder && *folder) return {folder};
  return {"/var/tmp", "/tmp"};
}

std::string uniqueName(std::string model) {
  std::random_device random;
  for (char& character : model)
    if (character == '%') character = hexadecimal[random() % hexadecimal.size()];
  return model;
}

std::string productLocale() {
  char const* const locale = std::setlocale(LC_MESSAGES, nullptr);
  return locale ? locale : "";
}

bool isSearchImporter() {
#ifdef __APPLE__
  return std::string_view(getprogname()).starts_with("mdworker");
#else
  return false;
#endif
}

bool isLinkedToHost() {
  // What the host loads later can't be found through it before it is initialized.
  void* const host = dlopen(nullptr, RTLD_LAZY);
  bool const isFound = dlsym(host, "newORVISession") != nullptr;
  dlclose(host);
  return isFound;
}

void* loadModule(std::string const& path) {
  return path.empty() ? nullptr : dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* findEntry(void* module, char const* name) { return dlsym(module, name); }

void unloadModule(void* module) { dlclose(module); }

}  // namespace Platform
