// Finishes 100 photographs on all cores, beside ImageMagick doing the same when it is installed.
// Run it on a quiet machine: --benchmark_repetitions=5, and compare the least times.
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QTemporaryDir>
#include <atomic>
#include <cstdlib>
#include <random>
#include <thread>
#include <vector>

#include "core/files.h"
#include "core/pictures.h"

namespace {

constexpr int kPhotographs = 100, kSide = 1500;

void OnAllCores(const std::function<void(int)>& finish) {
  std::atomic<int> next = 0;
  std::vector<std::jthread> threads;
  for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i)
    threads.emplace_back([&] {
      for (int k = next++; k < kPhotographs; k = next++) finish(k);
    });
}

// Coarse spots under ever finer ones, as light falls on things: some 500 KB as JPEG.
QImage Photograph(int seed) {
  std::mt19937 random(seed);
  QImage image(kSide, kSide, QImage::Format_RGB32);
  image.fill(Qt::gray);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  for (int cells = 3; cells < kSide * 2; cells *= 3) {
    QImage spots(cells, cells, QImage::Format_RGB32);
    for (int y = 0; y < cells; ++y)
      for (int x = 0; x < cells; ++x) spots.setPixel(x, y, random());
    painter.setOpacity(cells < 100 ? 0.4 : 0.1);
    painter.drawImage(image.rect(), spots);
  }
  return image;
}
