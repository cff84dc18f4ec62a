/*
 * Checks on Linux that readable files are still told from missing ones when the system refuses the
 * faccessat2 call. The refusal cannot be undone for a process, so a forked child takes it on and
 * reports through its exit code.
 */
#include "core/runtime/Files.h"

#include <gtest/gtest.h>

#include "tests/support/Bytes.h"
#include "tests/support/TemporaryFolder.h"

#ifdef __linux__
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstddef>

namespace {

/// The process stays without that system call.
bool forbid(unsigned systemCall) {
  // Loads the number of the system call and compares it. A match goes on to the next rule and
  // fails with EPERM; otherwise the jump skips one rule and the call is allowed.
  std::array<sock_filter, 4> rules{{
      BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
      BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, systemCall, 0, 1),
      BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM),
      BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
  }};
  sock_fprog const program{rules.size(), rules.data()};
  // Without extra rights, a process may install a filter only after it has given up gaining new
  // privileges, so this order matters.
  return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
         prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
}

TEST(Files, AreFoundInASandbox) {
  testsupport::TemporaryFolder const folder;
  testsupport::writeFile(folder / "map.tfw", "1");
  pid_t const sandbox = fork();
  // The child ends with _exit, so it neither deletes the shared folder nor runs the remaining
  // tests. Where no filter can be installed it answers 0 and the test passes.
  if (sandbox == 0)
    _exit(!forbid(SYS_faccessat2) ||
                  (Orvi::isReadableFile(testsupport::specifier(folder / "map.tfw")) &&
                   !Orvi::isReadableFile(testsupport::specifier(folder / "map.wld")))
              ? 0
              : 1);
  int status = -1;
  waitpid(sandbox, &status, 0);
  EXPECT_EQ(status, 0);
}

}  // namespace
#endif
