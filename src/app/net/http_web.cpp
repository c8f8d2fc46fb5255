#include "app/net/net.h"
#include "core/http.h"

Web* MakeHttpWeb(std::stop_token stop, Browser* browser) {
  return new HttpWeb(std::move(stop), browser);
}
