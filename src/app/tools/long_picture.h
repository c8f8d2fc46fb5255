// Pictures that stand one under the other on a white canvas, saved in slices and a page that shows
// them.
#pragma once

#include <QRect>
#include <functional>
#include <stop_token>
#include <string>
#include <vector>

#include "core/settings.h"

// One of them.
struct Piece {
  std::string file;
  int width = 0, height = 0;  // as drawn
  int left = 0, top = 0;      // distance from the canvas' edge and from the piece above
};

std::vector<QRect> Places(const std::vector<Piece>& pieces);

// The slices' heights from top to bottom.
std::vector<int> EqualSlices(int canvas, int slice);
// None is lower than `least`, unless the canvas is. The last may be higher than `most`.
std::vector<int> RandomSlices(int canvas, int least, int most);

// Returns the files that can't be read. Their places stay white. Throws
// std::filesystem::filesystem_error. Leaves nothing behind when it fails or is stopped.
std::vector<std::string> SaveLongPicture(const std::vector<Piece>& pieces,
                                         const LongPicture& options, const std::stop_token& stop,
                                         const std::function<void(int percent)>& progress);
