// New versions of the program. Whoever makes them puts four files on an https server:
//
//   version.txt   its number, like 3.0.3.0
//   log.txt       what is new
//   download.txt  the address of the folder that holds the last two: plnr.zip and plnr.zip.sig
//
// The archive holds a folder CorvaloV3.0.3.0 with the program in it, and is signed:
//
//   openssl genpkey -algorithm ed25519 -out key.pem
//   openssl pkeyutl -sign -rawin -inkey key.pem -in plnr.zip -out plnr.zip.sig
//   openssl pkey -in key.pem -pubout
//
// The last prints the key for CORVALO_UPDATE_KEY, between two lines that don't belong to it.
#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "core/web.h"

struct Release {
  std::string version;  // nothing: the server can't be reached
  std::string log;
};
// `address` is that of the folder on the server.
Release FindRelease(const std::string& address, Web& web);

// By their numbers: 3.0.10 is newer than 3.0.9.
bool IsNewer(const std::string& version, const std::string& than);

// Where a version lies once it was installed in `folder`.
std::filesystem::path ProgramOf(const std::string& version, const std::filesystem::path& folder);

struct Installation {
  std::string address, version, key;
  std::filesystem::path folder;  // gets a folder with the new version and is else left alone
};
// Installs a version that was signed for the key. When that fails, nothing stays of it, and
// std::runtime_error says why in words for the user.
void Install(const Installation& order, Web& web, const std::function<void(int percent)>& progress);
// Whether just that version lies in its place, as it was signed.
bool IsInstalled(const Installation& order);
