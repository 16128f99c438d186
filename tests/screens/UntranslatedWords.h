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

    // A sentence for each word in Latin letters that no text of the language has, also in hidden objects. Skips what
    // players have written.
    std::set<std::string> FindIn(const SceneObject& screen) const;

private:
    std::set<std::string> m_words;
};

} // namespace lantern
