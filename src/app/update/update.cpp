#include "app/update/update.h"

#include <QTemporaryDir>
#include <QVersionNumber>
#include <boost/algorithm/string/trim.hpp>
#include <stdexcept>

#include "app/net/net.h"
#include "app/shared/module.h"
#include "core/files.h"

namespace fs = std::filesystem;

namespace {

QVersionNumber Number(const std::string& version) {
  return QVersionNumber::fromString(QString::fromStdString(version)).normalized();
}

// An address that isn't safe is none.
std::string At(const std::string& folder, const std::string& file) {
  if (!folder.starts_with("https://")) return {};
  return folder + (folder.ends_with('/') ? "" : "/") + file;
}

std::string Text(const std::string& folder, const std::string& file, Web& web) {
  return boost::trim_copy(web.Text({At(folder, file)}));
}

void Download(const std::string& what, const Request& request, Web& web) {
  const auto answer = web.Fetch(request);
  if (answer.Good()) return;
  const auto status = answer.status == 0 ? answer.error : std::to_string(answer.status);
  throw std::runtime_error("无法下载" + what + "，没有安装：" + status);
}

}  // namespace

Release FindRelease(const std::string& address, Web& web) {
  // Only numbers and dots are left: it becomes the name of a folder.
  const auto version =
      QVersionNumber::fromString(QString::fromStdString(Text(address, "version.txt", web)));
  if (version.isNull()) return {};
  return {version.toString().toStdString(), web.Text({At(address, "log.txt")})};
}

bool IsNewer(const std::string& version, const std::string& than) {
  return Number(version) > Number(than);
}

fs::path ProgramOf(const std::string& version, const fs::path& folder) {
  return folder / ("CorvaloV" + version) / "corvalo";
}

void Install(const Installation& order, Web& web,
             const std::function<void(int percent)>& progress) {
  const QTemporaryDir temporary(QString::fromStdString(order.folder / "corvalo-update-XXXXXX"));
  if (!temporary.isValid()) throw std::runtime_error("无法写入：" + order.folder.string());
  const fs::path work = temporary.path().toStdString();
  const auto file = work / "plnr.zip", signature = work / "plnr.zip.sig";
  const auto server = Text(order.address, "download.txt", web);
  Download("升级包的签名", {.url = At(server, "plnr.zip.sig"), .file = signature}, web);
  Download("升级包", {.url = At(server, "plnr.zip"), .file = file, .progress = progress}, web);
  const auto archive = ReadWholeFile(file);
  const auto is_signed = FromModule<decltype(IsSigned)>("net", "IsSigned");
  if (!is_signed(archive, ReadWholeFile(signature), order.key))
    throw std::runtime_error("升级包的签名无效，没有安装！");

  const auto unpacked = ProgramOf(order.version, work / "new");
  FromModule<decltype(Unzip)>("net", "Unzip")(archive, work / "new");
  if (!fs::is_regular_file(unpacked))  // an older archive is signed too
    throw std::runtime_error("升级包里没有 V" + order.version + "，没有安装！");
  fs::rename(unpacked.parent_path(), ProgramOf(order.version, order.folder).parent_path());
}
