/* Loads and unloads the library as a host written in C would, some times in a row.
   Arguments: the library, and how often; answers 0 when it went away each time.
   With "none" as third argument no session is expected. */

#include <dlfcn.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

int main(int count, char** arguments) {
  int const expectsSession = count < 4 || strcmp(arguments[3], "none") != 0;
  for (int rounds = atoi(arguments[2]); rounds > 0; --rounds) {
    void* const library = dlopen(arguments[1], RTLD_NOW | RTLD_LOCAL);
    if (!library) return fprintf(stderr, "%s\n", dlerror()), 1;
    void* const* const session = dlsym(library, "_ZN4Orvi9gpSessionE");
    if (!session || (*session != NULL) != expectsSession) return 2;
    if (dlclose(library) != 0) return 3;
    if (dlopen(arguments[1], RTLD_NOW | RTLD_NOLOAD)) return 4;
  }
  return 0;
}
