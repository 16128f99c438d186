// Finds English words on a screen in another language.
#pragma once

#include "core/AppTypes.h"

#include <set>
#include <string>

namespace lantern {

class SceneObject;

class UntranslatedWords
{
public:
    explicit UntranslatedWords(LanguageType language);

    // A sentence for each text below the object, hidden or not, with a word in Latin letters that no text of the
    // language has. Whatever other players write is theirs.
    std::set<std::string> FindIn(const SceneObject& screen) const;

private:
    std::set<std::string> m_known;
};

} // namespace lantern
