// Travel to any stage up to the best one, and the reward for every hundredth stage.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

#include <cstdint>

namespace lantern {

class InputField;
class Slider;
class UIGoodsItem;

class UIPopupStageDrop : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override; // the reward

    void OnCreate() override;

private:
    void SetStage(std::int64_t stage);
    void OnChangeSlider(float value);
    void OnEndEditStage(const std::string& text);
    void OnClickMove();
    Task<> OnClickReceive();

    Slider* m_slider = nullptr;
    InputField* m_input = nullptr;
    UIGoodsItem* m_reward = nullptr;
    std::int64_t m_nStage = 1; // selected
};

} // namespace lantern
