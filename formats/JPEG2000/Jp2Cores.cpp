#include "formats/JPEG2000/Jp2Cores.h"

#include <sched.h>
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <exception>

namespace {

std::atomic<int> taken = 0;
std::atomic<int> forks = 0;

/// Those that the caller may run on.
int allCores() {
  // Each thread needs some room for addresses, and OpenJPEG can crash without it.
  for (auto const resource : {RLIMIT_AS, RLIMIT_DATA}) {
    rlimit limit;
    if (::getrlimit(resource, &limit) != 0 || limit.rlim_cur != RLIM_INFINITY) return 1;
  }
#ifdef CPU_COUNT
  cpu_set_t cores;
  if (::sched_getaffinity(0, sizeof cores, &cores) == 0) return CPU_COUNT(&cores);
#endif
  return static_cast<int>(std::thread::hardware_concurrency());
}

/// Adds up to `most` to those that are taken, and one in any case.
int take(int most) {
  int const all = most > 1 ? allCores() : 1;
  int before = taken, number = 1;
  do {
    number = std::clamp(all - before, 1, std::max(most, 1));
  } while (!taken.compare_exchange_weak(before, before + number));
  return number;
}

}  // namespace

Jp2Cores::Jp2Cores(int most) : number_(take(most)) {}

Jp2Cores::~Jp2Cores() { taken -= number_; }

int Jp2Cores::available() { return std::max(allCores() - taken, 1); }

int Jp2Cores::timesForked() { return forks; }

void Jp2Cores::startAgain() {
  taken = 0;
  ++forks;
}

Jp2SignalsHeldBack::Jp2SignalsHeldBack() {
  sigset_t held;
  sigfillset(&held);
  // Those of faults reach the thread that caused them.
  for (int const fault : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV, SIGSYS, SIGTRAP})
    sigdelset(&held, fault);
  ::pthread_sigmask(SIG_SETMASK, &held, &before_);
}

Jp2SignalsHeldBack::~Jp2SignalsHeldBack() {
  ::pthread_sigmask(SIG_SETMASK, &before_, nullptr);
}

Jp2Helpers::Jp2Helpers(int number, std::function<void()> const& work) {
  if (number < 1) return;
  Jp2SignalsHeldBack const held;
  try {
    threads_.reserve(number);
    while (std::ssize(threads_) < number) threads_.emplace_back(work);
  } catch (std::exception const&) {
    // Limits or a sandbox allow no more.
  }
}

Jp2Helpers::~Jp2Helpers() {
  for (std::thread& thread : threads_) thread.join();
}
