#include "app/update.h"

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <QByteArray>
#include <QTemporaryDir>
#include <QVersionNumber>
#include <boost/algorithm/string/trim.hpp>
#include <memory>
#include <stdexcept>

#include "core/files.h"
#include "core/zip.h"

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

bool IsSigned(std::string_view bytes, std::string_view signature, const std::string& key) {
  const auto* const letters = reinterpret_cast<const unsigned char*>(bytes.data());
  const auto* const sign = reinterpret_cast<const unsigned char*>(signature.data());
  const auto der = QByteArray::fromBase64(QByteArray::fromStdString(key));
  const auto* start = reinterpret_cast<const unsigned char*>(der.data());
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> signer(
      d2i_PUBKEY(nullptr, &start, der.size()), EVP_PKEY_free);
  if (signer == nullptr || EVP_PKEY_get_id(signer.get()) != EVP_PKEY_ED25519) return false;
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(),
                                                                      EVP_MD_CTX_free);
  return EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, signer.get()) == 1 &&
         EVP_DigestVerify(check.get(), sign, signature.size(), letters, bytes.size()) == 1;
}

void Download(const Request& request, Web& web) {
  const auto answer = web.Fetch(request);
  if (answer.Good()) return;
  const auto status = answer.status == 0 ? answer.error : std::to_string(answer.status);
  throw std::runtime_error("无法下载升级包：" + status);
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
  Download({.url = At(server, "plnr.zip.sig"), .file = signature}, web);
  Download({.url = At(server, "plnr.zip"), .file = file, .progress = progress}, web);
  const auto archive = ReadWholeFile(file);
  if (!IsSigned(archive, ReadWholeFile(signature), order.key))
    throw std::runtime_error("升级包的签名无效，没有安装！");

  const auto unpacked = ProgramOf(order.version, work / "new");
  Unzip(archive, work / "new");
  if (!fs::is_regular_file(unpacked))  // an older archive is signed too
    throw std::runtime_error("升级包里没有 V" + order.version + "，没有安装！");
  fs::rename(unpacked.parent_path(), ProgramOf(order.version, order.folder).parent_path());
}
