// Failed web requests in words.
#pragma once

#include "engine/web/WebRequest.h"

#include <string>

namespace lantern {

class WebRequestUtil
{
public:
    // What went wrong, in one line; empty for an answer without an error.
    static std::string GetRequestError(const WebResponse& answer);
};

} // namespace lantern
