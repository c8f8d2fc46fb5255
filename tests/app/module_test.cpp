#include "app/module.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QFile>

#include "app/net/net.h"

namespace {

TEST(Module, IsFoundEachTimeInBothPlaces) {
  const auto find = [] { FromModule<decltype(MakeHttpWeb)>("net", "MakeHttpWeb"); };
  EXPECT_NO_THROW(find());  // beside the program's folder
  const auto below = QCoreApplication::applicationDirPath() + "/lib";
  QFile::remove(below);
  ASSERT_TRUE(QFile::link("../lib", below));
  for (int i = 0; i < 2; ++i) EXPECT_NO_THROW(find());
  QFile::remove(below);
  EXPECT_THROW(FromModule("gone", "MakeHttpWeb"), std::runtime_error);
}

}  // namespace
