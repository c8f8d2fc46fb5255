// Finishes 100 photographs on all cores, beside ImageMagick doing the same when it is installed.
// Run it on a quiet machine: --benchmark_repetitions=5, and compare the least times.
#include <benchmark/benchmark.h>

#include <QDir>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QTemporaryDir>
#include <atomic>
#include <cstdlib>
#include <functional>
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
      for (int x = 0; x < cells; ++x)
        spots.setPixel(x, y, cells < 30 ? random() : (random() & 255) * 0x010101);
    painter.setOpacity(cells < 30 ? 0.5 : 0.08);
    painter.drawImage(image.rect(), spots);
  }
  return image;
}

// A folder with the photographs, a stamp, and room for what comes out.
class Studio {
 public:
  Studio() {
    QDir(folder_.path()).mkdir("out");
    OnAllCores([&](int i) { Photograph(i).save(folder_.filePath(Name(i)), "JPG", 90); });
    QImage stamp(200, 100, QImage::Format_RGB32);
    stamp.fill(Qt::darkRed);
    stamp.save(folder_.filePath("stamp.png"));
  }

  static QString Name(int i) { return QString("%1.jpg").arg(i); }
  std::string Path(const QString& name) const { return folder_.filePath(name).toStdString(); }

 private:
  QTemporaryDir folder_;
};

const Studio& TheStudio() {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  static int argc = 0;
  static const QGuiApplication application(argc, nullptr);  // text needs one
  static const Studio studio;
  return studio;
}

void FinishPhotographs(benchmark::State& state) {
  const auto& studio = TheStudio();
  for (auto _ : state) {
    const PictureFinisher finisher({.text_x = 40,
                                    .text_y = 40,
                                    .file = studio.Path("stamp.png"),
                                    .picture_from_right = true,
                                    .picture_from_bottom = true});
    OnAllCores([&](int i) {
      const auto name = Studio::Name(i);
      const auto finished =
          finisher.Finish(ReadWholeFile(studio.Path(name)),
                          {.max_width = 800, .text = "Corvalo 2024", .stamp = true});
      WriteWholeFile(studio.Path("out/" + name), finished.bytes);
    });
  }
}
BENCHMARK(FinishPhotographs)->Unit(benchmark::kMillisecond)->UseRealTime();

// `start` runs mogrify, whose name and arguments stand behind it.
void Mogrify(benchmark::State& state, const std::string& start) {
  const auto command = "cd " + TheStudio().Path("") + " && ls *.jpg | " + start +
                       " mogrify -path out -resize 800x -quality 75 -pointsize 36"
                       " -annotate +80+110 'Corvalo 2024'"
                       " -draw 'image over 600,700 200,100 \"stamp.png\"'";
  for (auto _ : state)
    if (std::system(command.c_str()) != 0) state.SkipWithError("mogrify failed or is missing");
}
BENCHMARK_CAPTURE(Mogrify, its_own_threads, "xargs")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Mogrify, a_process_per_core, "MAGICK_THREAD_LIMIT=1 xargs -P $(nproc) -n 5")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace
