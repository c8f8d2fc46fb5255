#include "app/shared/once.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QSocketNotifier>
#include <array>

#include "app/shared/screen.h"

namespace fs = std::filesystem;

// The system lets go of the lock whatever ends the program. Where there is no place for a pipe,
// each start is the first: better two windows than none.
OnlyStart::OnlyStart(const fs::path& folder, bool wait) {
  std::error_code ignored;
  fs::create_directories(folder, ignored);
  const auto file = folder / ".window";
  mkfifo(file.c_str(), S_IRUSR | S_IWUSR);
  pipe_ = open(file.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
  first_ = flock(pipe_, wait ? LOCK_EX : LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
  if (!first_) first_ = write(pipe_, "!", 1) != 1;
}

OnlyStart::~OnlyStart() { close(pipe_); }

void OnlyStart::ShowWhenCalled(QWidget* window) {
  if (pipe_ < 0) return;
  auto* calls = new QSocketNotifier(pipe_, QSocketNotifier::Read, window);
  QObject::connect(calls, &QSocketNotifier::activated, window, [this, window] {
    std::array<char, 64> all{};
    if (read(pipe_, all.data(), all.size()) > 0) ComeToFront(window);
  });
}
