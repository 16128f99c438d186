// Payment dialogue of the practice store, which states that no money is taken.
#pragma once

#include "engine/services/PracticeStore.h"
#include "ui/UIPopupBase.h"

#include <optional>
#include <string>

namespace lantern {

class UIPracticeStore : public UIPopupBase
{
public:
    Task<PracticeStore::Answer> Ask(std::string productId);

    void OnCreate() override;
    void OnHide() override { Answer(PracticeStore::Answer::Cancel); } // however it closes

private:
    void Answer(PracticeStore::Answer answer);
    void OnClick(PracticeStore::Answer answer);

    std::optional<Pending<PracticeStore::Answer>> m_answer;
};

Task<PracticeStore::Answer> AskInPracticeStore(std::string productId);

} // namespace lantern
