#pragma once

#include <csignal>
#include <functional>
#include <thread>
#include <vector>

/// The processor cores that a thread decodes or encodes with: its own, and some that no
/// other one needs for that. A server with a thread for each core gets none beside them.
class Jp2Cores {
 public:
  /// Takes up to `most`.
  explicit Jp2Cores(int most);
  Jp2Cores(Jp2Cores const&) = delete;
  Jp2Cores& operator=(Jp2Cores const&) = delete;
  ~Jp2Cores();

  int number() const { return number_; }

  /// How many who needs one would get now.
  static int available();
  /// How often the process was forked, counted from its first ancestor. A child has none
  /// of its parent's threads.
  static int timesForked();
  /// In the child.
  static void startAgain();

 private:
  int const number_;
};

/// Threads that are started meanwhile take no signals, which are meant for the host's.
class Jp2SignalsHeldBack {
 public:
  Jp2SignalsHeldBack();
  Jp2SignalsHeldBack(Jp2SignalsHeldBack const&) = delete;
  Jp2SignalsHeldBack& operator=(Jp2SignalsHeldBack const&) = delete;
  ~Jp2SignalsHeldBack();

 private:
  sigset_t before_;
};

/// Threads that all do the same work once, which throws nothing. They are waited for.
class Jp2Helpers {
 public:
  /// Starts fewer where the system gives no more.
  Jp2Helpers(int number, std::function<void()> const& work);
  Jp2Helpers(Jp2Helpers const&) = delete;
  Jp2Helpers& operator=(Jp2Helpers const&) = delete;
  ~Jp2Helpers();

  bool areNone() const { return threads_.empty(); }

 private:
  std::vector<std::thread> threads_;
};
