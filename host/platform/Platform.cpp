#include "host/platform/Platform.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <random>

namespace Platform {

namespace {

constexpr std::string_view hexadecimal = "0123456789abcdef";

bool isOfModel(std::string const& name, std::string const& model) {
  return std::ranges::equal(name, model, [](char character, char wanted) {
    return character == wanted ||
           (wanted == '%' && hexadecimal.find(character) != hexadecimal.npos);
  });
}

}  // namespace

std::string temporaryFolder() {
  char const* const folder = std::getenv("TMPDIR");
  return folder && *folder ? folder : "/var/tmp";
}

std::string uniqueName(std::string model) {
  std::random_device random;
  for (char& character : model)
    if (character == '%') character = hexadecimal[random() % hexadecimal.size()];
  return model;
}

void removeAbandoned(std::string const& folder, std::string const& model) {
  std::error_code error;
  std::filesystem::directory_iterator file(folder, error);
  for (; !error && file != end(file); file.increment(error)) {
    std::filesystem::path const& path = file->path();
    if (!isOfModel(path.filename(), model)) continue;
    int const descriptor = open(path.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW);
    if (descriptor < 0) continue;
    if (flock(descriptor, LOCK_EX | LOCK_NB) == 0) unlink(path.c_str());
    close(descriptor);
  }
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

void* loadModule(std::string const& path) {
  return path.empty() ? nullptr : dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* findEntry(void* module, char const* name) { return dlsym(module, name); }

void unloadModule(void* module) { dlclose(module); }

}  // namespace Platform
