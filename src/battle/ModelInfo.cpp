#include "battle/ModelInfo.h"

namespace lantern {

const ModelInfo& GetModelInfo(std::string_view /*model*/)
{
    static const ModelInfo common;
    return common;
}

} // namespace lantern
