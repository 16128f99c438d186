#include "core/WebRequestUtil.h"

namespace lantern {

std::string WebRequestUtil::GetRequestError(const WebResponse& answer)
{
    if (answer.error.empty())
        return {};
    if (answer.error == "Cannot resolve destination host" || answer.error == "Cannot connect to destination host")
        return answer.error + ": " + answer.host;
    std::string text = answer.error;
    if (!answer.body.empty())
        text += ": " + answer.body;
    return text.ends_with('.') ? text : text + ".";
}

} // namespace lantern
