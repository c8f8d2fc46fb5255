#include "item/package.h"

#include <algorithm>
#include <boost/uuid/detail/md5.hpp>
#include <charconv>
#include <ctime>
#include <iomanip>
#include <map>
#include <sstream>

#include "core/address.h"
#include "core/encoding.h"
#include "core/files.h"
#include "core/html.h"
#include "core/text.h"

namespace {

struct Column {
  std::string_view name, title;
  bool quoted = false;
  std::string_view value = {};  // where it is always the same
};

constexpr Column kColumns[] = {
    {"title", "宝贝名称", true},
    {"cid", "宝贝类目", false, "0"},
    {"seller_cids", "店铺类目", true, "0"},
    {"stuff_status", "新旧程度", false, "0"},
    {"location_state", "省", true},
    {"location_city", "城市", true},
    {"item_type", "出售方式", false, "1"},
    {"price", "宝贝价格", false, "0"},
    {"auction_increment", "加价幅度", true, "0"},
    {"num", "宝贝数量", false, "1000"},
    {"valid_thru", "有效期", false, "7"},
    {"freight_payer", "运费承担", false, "2"},
    {"post_fee", "平邮", false, "0.1"},
    {"ems_fee", "EMS", false, "0"},
    {"express_fee", "快递", false, "0.1"},
    {"has_invoice", "发票", false, "0"},
    {"has_warranty", "保修", false, "0"},
    {"approve_status", "放入仓库", false, "1"},
    {"has_showcase", "橱窗推荐", false, "1"},
    {"list_time", "开始时间", true},
    {"description", "宝贝描述", true},
    {"cateProps", "宝贝属性", true},
    {"postage_id", "邮费模版ID", false, "0"},
    {"has_discount", "会员打折", false, "0"},
    {"modified", "修改时间", true},
    {"upload_fail_msg", "上传状态", true, "200"},
    {"picture_status", "图片状态", true},
    {"auction_point", "返点比例", false, "0"},
    {"picture", "新图片", true},
    {"video", "视频", true},
    {"skuProps", "销售属性组合", true},
    {"inputPids", "用户输入ID串", true},
    {"inputValues", "用户输入名-值对", true},
    {"outer_id", "商家编码", true},
    {"propAlias", "销售属性别名", true},
    {"auto_fill", "代充类型", false, "0"},
    {"num_id", "数字ID"},
    {"local_cid", "本地ID", false, "0"},
    {"navigation_type", "宝贝分类", false, "2"},
    {"user_name", "用户名称"},
    {"syncStatus", "宝贝状态", false, "1"},
    {"is_lighting_consigment", "闪电发货", false, "20"},
    {"is_xinpin", "新品", false, "248"},
    {"foodparame", "食品专项", true},
    {"features", "尺码库"},
    {"buyareatype", "采购地", false, "0"},
    {"global_stock_type", "库存类型", false, "-1"},
    {"global_stock_country", "国家地区"},
    {"sub_stock_type", "库存计数", false, "2"},
    {"item_size", "物流体积"},
    {"item_weight", "物流重量"},
    {"sell_promise", "退换货承诺", false, "1"},
    {"custom_design_flag", "定制工具"},
    {"wireless_desc", "无线详情", true},
    {"barcode", "商品条形码"},
    {"sku_barcode", "sku 条形码", false, ";"},
    {"newprepay", "7天退货", false, "1"},
    {"subtitle", "宝贝卖点", true},
    {"qualification", "商品资质", true},
};

using Fields = std::map<std::string_view, std::string>;

// What separates the parts of a list may not stand in a part.
std::string ListPart(const std::string& text) {
  return Replace(Replace(Replace(PlainText(text), ":", "："), ";", "；"), ",", "，");
}

// The tool knows a value by two numbers: 1627207:28341.
bool IsKey(const std::string& keys) {
  return Has(keys, ":") && keys.find_first_not_of("0123456789:;-") == std::string::npos;
}

void PutPlace(const std::string& place, Fields& fields) {
  const auto text = Without(PlainText(place), {" "});
  const bool is_long = text.starts_with("黑龙江") || text.starts_with("内蒙古");
  const auto province = CutToGbkLength(text, is_long ? 6 : 4);
  fields["location_state"] = province;
  fields["location_city"] = FirstOf({text.substr(province.size()), province});
}

void PutChoices(const PackageItem& source, const Settings& settings, Fields& fields) {
  std::string values, aliases, skus;
  for (const auto& [url, name, key] : source.item.attributes) {
    if (!IsKey(key)) continue;
    values = key + ";" + values;
    if (!name.empty()) aliases += key + ":" + ListPart(name) + ";";
  }
  for (const auto& [keys, price] : source.item.skus)
    if (IsKey(keys) && keys != "-1:-1" && !price.empty())  // that one stands for no choice at all
      skus = PackagePrice(price, settings) + ":100::" + keys + ";" + skus;
  fields["cateProps"] = values;
  if (!settings.sale_properties) return;
  fields["propAlias"] = aliases;
  fields["skuProps"] = skus;
}

void PutPictures(const PackageItem& source, Fields& fields) {
  std::string main, attributes, status;
  size_t count = 0;
  for (const auto& name : source.main)
    if (!name.empty()) main += name + ":1:" + std::to_string(count++) + ":|;";
  for (size_t i = 0; i < source.attributes.size(); ++i) {
    const auto& key = source.item.attributes[i].key;
    if (source.attributes[i].empty() || !IsKey(key)) continue;
    attributes = source.attributes[i] + ":2:0:" + key + "|;" + attributes;
    ++count;
  }
  for (size_t i = 0; i < count; ++i) status += attributes.empty() ? "1;" : "2;";
  fields["picture"] = main + attributes;
  fields["picture_status"] = status;
}

// What the tool calls a detail, as pid:vid; pairs. Where it doesn't know the value, vid is 0.
std::string LookupCategoryAttributes(Web& web, const Settings& settings,
                                     const std::string& category, std::string name,
                                     const std::string& value) {
  if (name == "颜色" || name == "尺码" || name == "颜色分类") return {};
  if (name == "流行元素/工艺") name = category == "50010850" ? "服装款式细节" : "流行元素";
  const auto now = std::to_string(std::time(nullptr));
  return web.Text({settings.category_service + "?id=" + now + "&name1=" + UrlEncoded(name) +
                   "&name2=" + UrlEncoded(value) +
                   "&code=" + PackagePictureName(settings.category_key + now + category) +
                   "&cid=" + UrlEncoded(category)});
}

// Several values stand in one detail with blanks between. Those that the tool doesn't know are
// listed apart.
void PutProperty(const std::string& name, const std::string& value, const Settings& settings,
                 Web& web, Fields& fields) {
  for (const auto& part : Pieces(" " + value, name == "型号" ? "\n" : " ")) {
    const auto text = part.substr(1);
    const auto answer = LookupCategoryAttributes(web, settings, fields["cid"], name, text);
    for (const auto& piece : Pieces(";" + answer, ";")) {
      const auto pair = piece.substr(1);
      if (!IsKey(pair)) continue;
      if (!pair.ends_with(":0")) {
        fields["cateProps"] += pair + ";";
        continue;
      }
      const auto id = Before(pair, ":");
      auto& ids = fields["inputPids"];
      if (!Has("," + ids + ",", "," + id + ",")) ids += (ids.empty() ? "" : ",") + id;
      if (settings.sale_properties) fields["inputValues"] += ListPart(text) + ",";
    }
  }
}

void PutDetails(const PackageItem& source, const Settings& settings, Web& web, Fields& fields) {
  constexpr std::string_view kOwn[] = {"location", "price", "CCC证书编号"};  // they need more work
  const bool has_service = settings.category_properties && !settings.category_service.empty();
  for (const auto& [name, value] : source.item.details) {
    if (std::ranges::find(kOwn, name) != std::end(kOwn)) continue;
    if (const auto* column = std::ranges::find(kColumns, name, &Column::name);
        column != std::end(kColumns)) {
      fields[column->name] = value;
    } else if (has_service) {
      PutProperty(name, PlainText(value), settings, web, fields);
    }
  }
}

std::string Detail(const Item& item, std::string_view name) {
  const auto found =
      std::ranges::find(item.details, name, &std::pair<std::string, std::string>::first);
  return found == item.details.end() ? std::string() : found->second;
}

std::string Qualification(const std::string& certificate) {
  constexpr std::string_view kStart = "%7B%20", kName = "%22%20%3A%20%22", kNext = "%22%2C%20";
  std::string out(kStart);
  for (const auto* name :
       {"outlet_field_certification", "outlet_field_inspection_report_1",
        "outlet_field_inspection_report_2", "outlet_field_tag_image_1", "outlet_field_tag_image_2"})
    out.append("%22").append(name).append(kName).append(kNext);
  return out + "%22var_org_auth_tri_c_code" + std::string(kName) + certificate + "%22%20%7D";
}

std::string Field(const Column& column, const std::string& text) {
  const bool quoted = column.quoted || text.find_first_of("\",\r\n") != std::string::npos;
  if (!quoted) return text;
  std::string out = "\"";
  for (const char c : text) out.append(c == '"' ? 2 : 1, c);
  return out + "\"";
}

template <typename Text>
std::string Line(Text text) {
  std::string out;
  for (const auto& column : kColumns) {
    if (&column != kColumns) out += ',';
    out += text(column);
  }
  return out;
}

}  // namespace

std::string PackagePictureName(const std::string& link) {
  boost::uuids::detail::md5 md5;
  md5.process_bytes(link.data(), link.size());
  boost::uuids::detail::md5::digest_type digest;
  md5.get_digest(digest);
  std::ostringstream out;
  for (const auto part : digest)
    out << std::hex << std::uppercase << std::setfill('0') << std::setw(8) << part;
  return out.str();
}

std::string PackagePrice(const std::string& price, const Settings& settings) {
  const auto text = Without(PlainText(price), {","});
  const auto start = std::min(text.find_first_of("0123456789"), text.size());
  const auto number = text.substr(start, text.find_first_not_of("0123456789.", start) - start);
  double value = 0;
  std::from_chars(number.data(), number.data() + number.size(), value);
  return PriceArithmetic(value, settings.price_operator, settings.price_amount);
}

std::string PackageRow(const PackageItem& source, const Settings& settings, Web& web) {
  const auto& item = source.item;
  const auto now = DateTimeDigits(std::time(nullptr));
  Fields fields = {{"title", source.title},
                   {"price", PackagePrice(FirstOf({Detail(item, "price"), item.price}), settings)},
                   {"list_time", now},
                   {"modified", now},
                   {"description", source.description},
                   {"outer_id", item.id},
                   {"num_id", item.id},
                   {"wireless_desc", source.mobile},
                   {"qualification", Qualification(Detail(item, "CCC证书编号"))}};
  PutPlace(Detail(item, "location"), fields);
  PutChoices(source, settings, fields);
  PutPictures(source, fields);
  PutDetails(source, settings, web, fields);
  return Line([&](const Column& column) {
    auto& text = fields[column.name];
    std::erase_if(text, [](char c) { return c == '\t' || c == '\r' || c == '\n'; });
    return Field(column, text.empty() ? std::string(column.value) : text);
  });
}

std::string CsvPackageText(const std::string& row, std::string_view file) {
  static const std::string kHead =
      Utf8BytesToGbk("version 1.00\r\n" + Line([](const Column& column) { return column.name; }) +
                     "\r\n" + Line([](const Column& column) { return column.title; }) + "\r\n");
  file.remove_prefix(std::min(kHead.size(), file.size()));
  return (kHead + Utf8BytesToGbk(row) + "\r\n").append(file);
}
