#pragma once

#include <string>

#include "core/settings.h"
#include "item/job.h"
#include "item/site.h"

// How an item's folder and files are called: as the user set it, with what the shop says.
class Names {
 public:
  Names(const Settings& settings, const Site& site, const Job& job, const Item& item);

  const std::string& Folder() const { return folder_; }
  const std::string& Title() const { return title_; }  // never empty
  // Inside the item's folder; empty when all kinds of pictures share it.
  std::string KindFolder(Kind kind) const;

  struct Place {
    int in_kind, in_item;  // how many pictures of the kind and of the item were kept before
  };
  // Without the ending. The value is an attribute's.
  std::string Picture(Kind kind, Place place, const std::string& value,
                      const std::string& url) const;
  std::string InGallery(int number, const std::string& value, const std::string& url) const;
  std::string Video(bool in_description) const;

 private:
  std::string FolderName(const Job& job, const Item& item) const;
  std::string Filled(const Job& job, const Item& item) const;
  std::string PictureTitle(Kind kind) const;
  std::string Number(Place place) const;
  std::string Numbered(const std::string& number, const std::string& text) const;
  std::string DescriptionPicture(Place place) const;

  const Settings& settings_;
  const Site& site_;
  std::string id_, title_, folder_;
};
