#include <openssl/evp.h>
#include <openssl/x509.h>

#include <QByteArray>
#include <memory>

#include "app/net/net.h"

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
