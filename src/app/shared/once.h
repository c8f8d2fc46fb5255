// Windows of which there is one.
#pragma once

#include <QWidget>
#include <filesystem>

QSize RoomFor(const QWidget* window);  // on its screen
void ComeToFront(QWidget* window);
// With all that it has opened. Some fields still do something when they lose the keyboard, so a
// window must leave while they find all they need.
void LeaveScreen(QWidget* window);
void HideForAWhile(QWidget* window);  // it comes back at its place
// The main window makes room together with a tool that is minimized, and comes back behind it.
void MakeRoomWith(QWidget* tool, QWidget* window);

// The program's hold on the folder with the user's files. Two programs in one folder would
// overwrite each other's list, so a later start only calls the window that is there.
class OnlyStart {
 public:
  // `wait`: until an earlier program has left.
  OnlyStart(const std::filesystem::path& folder, bool wait);
  ~OnlyStart();
  OnlyStart(const OnlyStart&) = delete;
  OnlyStart& operator=(const OnlyStart&) = delete;

  bool IsFirst() const { return first_; }
  void ShowWhenCalled(QWidget* window);

 private:
  int pipe_;
  bool first_;
};
