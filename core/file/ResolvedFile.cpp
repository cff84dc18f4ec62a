/*
 * Asks the session for the file and frame of component 0 of an image reference; other files pass
 * through with frame 0. A reference without exactly one component is kept for opening, though
 * firstFile still looks into it.
 */
#include "core/file/ResolvedFile.h"

#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

ResolvedFile firstComponent(FileSpecifier const& reference) {
  ResolvedFile first{reference};
  ORVISession::Session()->extractFileReference(reference, 0, first.file, first.frame);
  return first;
}

}  // namespace

ResolvedFile resolvedFile(FileSpecifier const& file) {
  if (file.type() != FileSpecifier::ImageReference ||
      ORVISession::Session()->numComponentsInReference(file) != 1)
    return {file};
  return firstComponent(file);
}

FileSpecifier firstFile(FileSpecifier const& file) {
  return file.type() == FileSpecifier::ImageReference ? firstComponent(file).file : file;
}

}  // namespace Orvi
