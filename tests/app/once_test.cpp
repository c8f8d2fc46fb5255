#include "app/shared/once.h"

#include <gtest/gtest.h>

#include <QScreen>
#include <optional>

#include "app/waiting.h"
#include "core/test_folder.h"

namespace {

TEST(OnlyStart, CallsTheWindowThatIsThere) {
  const TestFolder folder;
  const auto files = folder.Path() / "new";
  std::optional<OnlyStart> first(std::in_place, files, false);
  ASSERT_TRUE(first->IsFirst());
  QWidget window;
  first->ShowWhenCalled(&window);
  EXPECT_FALSE(OnlyStart(files, false).IsFirst());
  EXPECT_TRUE(WaitFor([&] { return window.isVisible(); }));
  window.setGeometry(5000, 0, 2000, 1500);  // on a large screen that is unplugged
  EXPECT_FALSE(OnlyStart(files, false).IsFirst());
  EXPECT_TRUE(WaitFor([&] { return window.screen()->geometry().contains(window.geometry()); }));
  EXPECT_TRUE(OnlyStart(folder.Path() / "other", false).IsFirst());

  first.reset();
  EXPECT_TRUE(OnlyStart(files, false).IsFirst());
  EXPECT_TRUE(OnlyStart("/proc/nowhere", false).IsFirst()) << "a start without a place";
}

}  // namespace
