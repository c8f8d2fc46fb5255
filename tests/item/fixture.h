#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "core/files.h"
#include "core/test_folder.h"
#include "item/save_item.h"

struct Messages : Progress {
  void Status(const std::string& text) override { status = text; }
  void Counter(const std::string& text) override { counter = text; }
  void Percent(int percent) override { last_percent = percent; }
  std::string status, counter;
  int last_percent = 0;
};
