#pragma once

#include <string>

#include "item/item.h"

// What a reader found, a line for each thing, with the addresses that the engine will ask for.
std::string ShowItem(const Item& item, const std::string& link);
std::string ShowReviews(const ReviewPage& reviews, const std::string& link);
