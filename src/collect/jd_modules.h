// What the shops of 京东 are put together from.
#pragma once

#include "collect/catalog.h"

// Its shops for goods from abroad have a site of their own: hk instead of com.
std::string JdSite(const std::string& shop);
// The number under which a shop keeps its lists.
std::string JdAppId(const std::string& page);

// Pages consist of modules, which one can also ask for alone. Each of these begins with its tag.
std::vector<std::string> JdModules(const std::string& page);
// What a page says of all its modules.
struct JdPageIds {
  std::string app, shop, vender, domain_key, category, prototype;
};
JdPageIds JdPageIdsOf(const std::string& page);
// The address with all that names one of them.
std::string JdModuleAddress(std::string_view address, const std::string& module,
                            const JdPageIds& page);
// Asks as JD's pages do: a header tells who it is.
std::string JdText(const std::string& address, Web& web);

Categories JdCategories(const std::string& shop, Web& web);
