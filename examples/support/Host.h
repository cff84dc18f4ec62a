#pragma once

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <initializer_list>
#include <memory>
#include <new>
#include <stdexcept>
#include <string>

#include "core/base/FileSpecifier.h"
#include "core/base/ORVIException.h"
#include "core/base/Size.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/file/FileReadDescriptor.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/session/ORVISession.h"

/// What every little host needs.
namespace host {

using Rows = std::unique_ptr<Orvi::RowProviderInterface>;

/// The session that loading the library made. Throws when there was no room for it.
Orvi::ORVISession& session();
Orvi::FileSpecifier specifier(std::string const& path);
std::string utf8(Orvi::StringBuffer const& text);
/// Whether the codec is that of one of these extensions, such as ".bmp".
bool isFormat(Orvi::ImageFormatCodec const& codec,
              std::initializer_list<char const*> extensions);
/// The codec that writes files with the extension of `path`.
Orvi::ImageFormatCodec const& codecFor(std::string const& path);
/// A size like "640x480".
Orvi::Size sizeFrom(char const* text);

/// The path of a read or write descriptor.
template <typename Descriptor>
std::string pathOf(Descriptor const& file) {
  Orvi::FileSpecifier specifier;
  file.getFileSpecifier(specifier);
  return specifier.path();
}

/// The property of a read or write descriptor, null unless it has one of that class.
template <typename Property, typename Descriptor>
std::unique_ptr<Property> propertyOf(
    Descriptor const& file, Orvi::FormatCodecPropertyInterface::PropertyIdentifier id) {
  auto* const any = file.getProperty(id);
  std::unique_ptr<Property> wanted(dynamic_cast<Property*>(any));
  if (!wanted) delete any;
  return wanted;
}

/// Says what is wrong with the file at `path`: what the library throws is written for
/// developers and names no file. `trouble` is the usual reason; a codec tells more.
[[noreturn]] void fail(std::string const& path, char const* trouble,
                       std::unique_ptr<Orvi::ORVIException> thrown);

/// Runs `work` on the file at `path`, and fails as above when it does.
template <typename Work>
auto onFile(std::string const& path, char const* trouble, Work work) {
  try {
    return work();
  } catch (Orvi::ORVIException* thrown) {
    fail(path, trouble, std::unique_ptr<Orvi::ORVIException>(thrown));
  } catch (std::bad_alloc const&) {
    throw std::runtime_error(path + ": too large for the memory");
  }
}

/// Tells the user what a result lacks.
void note(std::string const& path, std::string const& text);

/// Opens an image file, or says why it can't be read.
Orvi::FileReadDescriptor open(std::string const& path);

/// Whether any frame shows more than the first one does. Smaller copies don't.
bool hasOtherFrames(Orvi::FileReadDescriptor const& source);

/// The selected frame as it is to be seen.
Rows upright(Orvi::FileReadDescriptor& source);

/// Writes a new image in the format that the extension asks for, in pixels that this
/// format has, with the properties of `source` where one is given.
void write(Rows rows, std::string const& path, Orvi::FileReadDescriptor const* source);

/// Runs `work`; what it throws is printed and becomes the exit code 1.
template <typename Work>
int run(Work work) {
  try {
    work();
    return EXIT_SUCCESS;
  } catch (Orvi::ORVIException* thrown) {
    std::fprintf(stderr, "%s\n", utf8(thrown->getMessage()).c_str());
    delete thrown;
  } catch (std::exception const& thrown) {
    std::fprintf(stderr, "%s\n", thrown.what());
  }
  return EXIT_FAILURE;
}

}  // namespace host
