#pragma once

namespace Orvi {

/// Splits a path at its last "/" and last ".", the drive at the first ":" of the folder;
/// the extension comes without its dot. Every buffer may be null, and has to hold the
/// whole path otherwise. Inside the library `pathParts` is the safer way.
void splitpath(wchar_t const* path, wchar_t* drive, wchar_t* folder, wchar_t* name,
               wchar_t* extension);

/// Lower-cases a text in place.
void strlwr(wchar_t* text);

}  // namespace Orvi
