// A host that ends while its threads open, draw and show images, and so does a process
// that it forked. Argument: an image file.

#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <memory>
#include <thread>

#include "core/base/ORVIException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/image/Image.h"
#include "core/model/RgbModel.h"
#include "core/transform/ResampleFilter.h"

using namespace Orvi;

namespace {

void opens(char const* path) { FileReadDescriptor(FileSpecifier::forPath(path)); }

void draws(char const*) {
  RgbModel const model;
  Image const image({300, 300}, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
  auto const rows = [&] { return newScaleFilter(&image, Size(200, 200)); };
  Image(image).paste(rows(), Offset(), false);
}

}  // namespace

int main(int, char** arguments) {
  char const* const path = arguments[1];
  for (auto* const job : {opens, draws, opens, draws})
    std::thread([=] {
      for (;;) try {
          job(path);
        } catch (ORVIException* thrown) {
          delete thrown;
        }
    }).detach();
  std::this_thread::sleep_for(std::chrono::milliseconds(5));
#ifndef __SANITIZE_ADDRESS__  // a child seems to leak what other threads had
  auto const start = std::chrono::steady_clock::now();
  pid_t const child = fork();
  if (child == 0) return 0;
  int status = -1;
  waitpid(child, &status, 0);
  // It has none of the threads.
  bool const isPrompt =
      std::chrono::steady_clock::now() - start < std::chrono::seconds(4);
  return status == 0 && isPrompt ? 0 : 1;
#endif
}
