// Computes a name's Unicode confusable skeleton, to detect look-alikes (homoglyphs): names that look alike have the
// same one, whatever script, width, composition or invisible characters they use.
//
// Capitals are compared by their shape: "BiIIy" with a capital I matches "billy", "BILLY" doesn't. Callers therefore
// compare the lower-case names, too.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

std::string GetConfusableSkeleton(std::string_view name);

} // namespace lantern
