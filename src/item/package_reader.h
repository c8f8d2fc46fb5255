// Reads import packages, this program's and those of others.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

// An item by the names of the columns.
using PackageFields = std::map<std::string, std::string>;
std::vector<PackageFields> ReadPackage(const std::filesystem::path& path);
