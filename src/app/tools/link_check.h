#pragma once

#include <stop_token>
#include <string>

#include "core/web.h"

// Tells links of items that are there from others, by words that stand on their pages.
class LinkCheck {
 public:
  struct Rule {
    std::string words;  // one a line
    bool good = false;  // valid pages have one of them; else only the invalid ones do
  };
  enum class State { kValid, kInvalid, kUnreachable };
  struct Result {
    State state;
    std::string why = {};  // it can't be reached
  };

  LinkCheck(Rule rule, Web& web, std::stop_token stop = {})
      : rule_(std::move(rule)), web_(web), stop_(std::move(stop)) {}

  Result Check(const std::string& link);

 private:
  const Rule rule_;
  Web& web_;
  const std::stop_token stop_;
  bool user_gave_up_ = false;  // who closed one log-in doesn't want to see a hundred
};
