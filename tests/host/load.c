/* Loads the library, opens a TIFF file through it and unloads it, as a host written in C would,
   some times in a row. In the end the host itself opens that file with libtiff.
   Arguments: the library, how often, and a module that opens files with the library; answers 0
   when the library went away each time. Without the module no session is expected. */

#include <dlfcn.h>
#include <stdio.h>
#include <stdlib.h>
#include <tiffio.h>
#include <unistd.h>

static int writePixel(char const* name) {
  TIFF* const file = TIFFOpen(name, "w");
  if (!file) return 0;
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, 1);
  TIFFSetField(file, TIFFTAG_IMAGELENGTH, 1);
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
  int const written = TIFFWriteScanline(file, "x", 0, 0) == 1;
  TIFFClose(file);
  return written;
}

static int opens(char const* module, char const* name) {
  void* const opener = dlopen(module, RTLD_NOW | RTLD_LOCAL);
  if (!opener) return fprintf(stderr, "%s\n", dlerror()), 0;
  int (*const opens)(char const*) = (int (*)(char const*))dlsym(opener, "opens");
  int const opened = opens && opens(name);
  return dlclose(opener) == 0 && opened;
}

static int comesAndGoes(char const* path, int rounds, char const* module, char const* name) {
  for (; rounds > 0; --rounds) {
    void* const library = dlopen(path, RTLD_NOW | RTLD_LOCAL);
    if (!library) return fprintf(stderr, "%s\n", dlerror()), 1;
    void* const* const session = dlsym(library, "_ZN4Orvi9gpSessionE");
    if (!session || (*session != NULL) != (module != NULL)) return 2;
    if (module && !opens(module, name)) return 3;
    if (dlclose(library) != 0) return 4;
    if (dlopen(path, RTLD_NOW | RTLD_NOLOAD)) return 5;
  }
  TIFF* const file = TIFFOpen(name, "r");
  if (!file) return 6;
  TIFFClose(file);
  return 0;
}

int main(int count, char** arguments) {
  char name[32];
  snprintf(name, sizeof name, "load-%d.tif", (int)getpid());
  if (!writePixel(name)) return 7;
  int const answer = comesAndGoes(arguments[1], atoi(arguments[2]),
                                  count > 3 ? arguments[3] : NULL, name);
  remove(name);
  return answer;
}
