// Skeleton of a name, as Unicode defines it for confusable texts: equal for names that look alike, whatever script,
// width, composition or invisible characters they use.
//
// Capitals are compared by their shape: "BiIIy" with a capital I matches "billy", "BILLY" doesn't. Callers therefore
// compare the lower-case names, too.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

std::string GetNameSkeleton(std::string_view name);

} // namespace lantern
