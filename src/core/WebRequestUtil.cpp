#include "core/WebRequestUtil.h"

namespace lantern {

std::string WebRequestUtil::GetRequestError(const WebResponse& response)
{
    if (response.error.empty())
        return {};
    if (response.error == "Cannot resolve destination host" || response.error == "Cannot connect to destination host")
        return response.error + ": " + response.host;
    std::string text = response.error;
    if (!response.body.empty())
        text += ": " + response.body;
    return text.ends_with('.') ? text : text + ".";
}

} // namespace lantern
