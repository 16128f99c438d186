// How a name looks to a reader. Two names that he would take for one have the same look, whatever their letters are:
// of another script, of full width, composed otherwise, or with invisible ones among them.
//
// Capitals count as they look: "BiIIy" with a capital I looks like "billy". Names are compared in lower case as well.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

std::string GetNameSkeleton(std::string_view name);

} // namespace lantern
