// What long pages hold besides the item: menus, scripts and other items.
#pragma once

#include <string>

inline std::string Filler(size_t size) {
  std::string html;
  for (int i = 0; html.size() < size; ++i) {
    const auto n = std::to_string(i);
    html +=
        "<div class=\"card card-" + n + "\"><a href=\"//www.shop.cn/item/" + n +
        ".html?spm=a21\" title='新款连衣裙 " + n + "'><img data-src=\"//img.shop.cn/i" + n +
        "/O1CN01_!!6000.jpg_200x200.jpg\" src=\"//img.shop.cn/s.gif\"></a><p>价格&nbsp;¥" + n +
        "</p></div>\n<ul><li><a href=\"/list/" + n + "\">女装</a></li></ul>" +
        "<script>window.items.push({\"itemId\":" + n +
        ",\"name\":\"\\u8fde\\u8863\\u88d9\",\"price\":\"12.50\",\"skus\":[{\"id\":1}]});</script>";
  }
  return html;
}
