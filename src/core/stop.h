#pragma once

#include <chrono>
#include <stop_token>

// Waits, unless a stop was asked for. False: it was, before or meanwhile.
bool Pause(const std::stop_token& stop, std::chrono::milliseconds time);
