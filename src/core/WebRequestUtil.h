// Error messages of failed web requests.
#pragma once

#include "engine/web/WebRequest.h"

#include <string>

namespace lantern {

class WebRequestUtil
{
public:
    // One line; empty for a successful request.
    static std::string GetRequestError(const WebResponse& response);
};

} // namespace lantern
