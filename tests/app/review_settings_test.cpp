#include "app/settings/review_settings.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QDialog>
#include <QPlainTextEdit>
#include <QPushButton>

#include "core/test_folder.h"

namespace {

TEST(ReviewSettings, KeepsWordsAndCookiesWithTheSettings) {
  const TestFolder folder;
  Settings settings;
  settings.all_reviews = true;
  const auto edit = [&](const char* words, const char* cookies) {
    QWidget parent;
    EditReviewSettings(&parent, settings, folder.Path());
    EXPECT_EQ(parent.findChild<QCheckBox*>("all_reviews")->isChecked(), settings.all_reviews);
    parent.findChild<QCheckBox*>("all_reviews")->click();
    parent.findChild<QPlainTextEdit*>("excluded_words")->setPlainText(words);
    parent.findChild<QPlainTextEdit*>("cookies")->setPlainText(cookies);
    parent.findChild<QPushButton*>("save")->click();
    EXPECT_FALSE(parent.findChild<QDialog*>()->isVisible());
    return LoadSettings(folder.Path());
  };
  auto saved = edit("谢谢\n\n好\n谢谢\n", " enc=1 ");
  EXPECT_FALSE(saved.all_reviews);
  EXPECT_EQ(saved.excluded_words, "谢谢\n好");
  EXPECT_EQ(saved.review_cookies, "enc=1");
  EXPECT_TRUE(saved.ignore_checks);
  saved = edit("", "");
  EXPECT_EQ(saved.excluded_words + saved.review_cookies, "");
  EXPECT_FALSE(saved.ignore_checks);
}

}  // namespace
