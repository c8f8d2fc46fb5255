// All that a shop's reader needs.
#pragma once

#include "core/address.h"
#include "core/text.h"
#include "item/site.h"
