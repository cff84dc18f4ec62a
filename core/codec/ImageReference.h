#pragma once

#include "core/base/FileSpecifier.h"

// An image reference is a small XML text that names files and a frame of each.
extern "C" {

/// 1 for anything that names a file itself, 0 for an empty text.
int numComponentsInReference(Orvi::FileSpecifier const& reference);
bool extractFileReference(Orvi::FileSpecifier const& reference, int component,
                          Orvi::FileSpecifier& file, int& frame);
/// Appends a file; an empty `reference` becomes a new one.
void addFileReference(Orvi::FileSpecifier const& file, int frame,
                      Orvi::FileSpecifier& reference);
}
