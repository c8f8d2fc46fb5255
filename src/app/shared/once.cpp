#include "app/shared/once.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QScreen>
#include <QSocketNotifier>
#include <QWindow>
#include <array>

namespace fs = std::filesystem;

QSize RoomFor(const QWidget* window) {
  constexpr QSize kFrame(10, 40);
  return window->screen()->availableSize() - kFrame;
}

void ComeToFront(QWidget* window) {
  if (!window->isVisible()) window->resize(window->size().boundedTo(RoomFor(window)));
  // In the middle. Qt would put the titles of tall windows above the screen.
  if (window->windowHandle() == nullptr) {
    const auto free = (RoomFor(window) - window->size()) / 2;
    window->move(window->screen()->availableGeometry().topLeft() +
                 QPoint(free.width(), free.height()));
  }
  window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
  window->show();
  window->raise();
  window->activateWindow();
}

void LeaveScreen(QWidget* window) {
  for (auto* part : window->findChildren<QWidget*>())
    if (part->isWindow()) part->hide();
  window->hide();
}

// Without a wish of its own the desktop would choose a new place for it.
void HideForAWhile(QWidget* window) {
  window->windowHandle()->setFramePosition(window->frameGeometry().topLeft());
  window->hide();
}

void MakeRoomWith(QWidget* tool, QWidget* window) {
  if (window->isVisible() != tool->isMinimized()) return;
  if (tool->isMinimized()) return HideForAWhile(window);
  window->show();
  tool->raise();
  tool->activateWindow();
}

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
