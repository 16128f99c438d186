#include "features/social/screens/UIPopupChatItem.h"

#include "core/TextId.h"
#include "features/social/screens/UIPopupChatBlock.h"
#include "features/social/screens/UIPopupUserInfo.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <array>

namespace lantern {

namespace {

constexpr Colour OwnColour{0.41f, 0.87f, 0.37f, 1};
constexpr Colour OthersColour{0, 0.6f, 1, 1};
constexpr std::array<Colour, 3> RankColours{{{1, 0.72f, 0.15f, 1}, {0.83f, 0.83f, 0.83f, 1}, {0.7f, 0.5f, 0.1f, 1}}};

constexpr float BubbleMargin = 26; // beside the text
constexpr float IconDistance = 40; // from the bubble to the middle of the icon
constexpr float AroundText = 76;   // height of a row without its text
constexpr float WaitingOpacity = 0.6f;

// Names are shown between colour tags. The game refuses names with a tag, but a modified client may send one.
std::string WithoutTags(std::string name)
{
    std::ranges::replace(name, '<', '(');
    return name;
}

std::string GetAuthorLine(const ChatEntry& entry)
{
    std::string line = fmt::format("<color=#39ff00>[{}]</color> Lv.{} {}", GameUtil::GetServerName(entry.server),
                                   entry.level, WithoutTags(entry.nickName));
    if (!entry.guildName.empty())
        line += fmt::format(" <color=#ff9c00>[{}]</color>", WithoutTags(entry.guildName));
    if (entry.type == ChatSystemType::TOUCH_DUNGEON)
        line += fmt::format(" <color=#00ffff>[{}]</color>", GetText(TextId::ShowOff));
    return line;
}

// By id: names change, and many players have none yet.
bool IsOwn(const ChatEntry& entry)
{
    return entry.userId == Player().Profile().GetUserId();
}

} // namespace

void UIPopupChatItem::OnCreate()
{
    m_profile = &Find("UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    SetOnClick([this] { OnClick(); });
}

void UIPopupChatItem::Reset(const ChatEntry& entry)
{
    m_entry = entry;
    m_profile->Reset(entry.profileId, entry.costumeId, entry.nickName);
    m_profile->SetDeco(entry.rankingRank);
    SetText("TextName", GetAuthorLine(entry));
    ShowText(entry);
}

// In a bubble of its size. Beside it stands a medal for the three players with the highest stages, or an hourglass
// while the message waits to be posted.
void UIPopupChatItem::ShowText(const ChatEntry& entry)
{
    auto& text = Find<Text>("Text");
    text.SetText(entry.text);
    GetObject().SetSizeDelta({GetObject().GetSizeDelta().x, text.GetTextHeight() + AroundText});
    auto& bubble = Find<Image>("Bg");
    SceneObject& frame = bubble.GetObject();
    frame.SetSizeDelta({text.GetTextSize().x + 2 * BubbleMargin, frame.GetSizeDelta().y});

    const bool bWaiting = entry.time == 0;
    GetObject().SetOpacity(bWaiting ? WaitingOpacity : 1);
    const bool bRanked = entry.rank >= 1 && entry.rank <= static_cast<int>(RankColours.size());
    SetShown("Icon", bRanked || bWaiting);
    bubble.SetColour(bRanked        ? RankColours[static_cast<size_t>(entry.rank - 1)]
                     : IsOwn(entry) ? OwnColour
                                    : OthersColour);
    if (!bRanked && !bWaiting)
        return;
    auto& icon = Find<Image>("Icon");
    icon.SetSprite(GetSprite(bWaiting ? "slowglass" : fmt::format("Ranking_{}", entry.rank)));
    icon.GetObject().SetX(frame.GetPosition().x + frame.GetSizeDelta().x + IconDistance);
}

void UIPopupChatItem::OnClick() const
{
    if (IsOwn(m_entry))
        ShowPopupUserInfo(m_entry.userId, Player().GetServerType()).Forget();
    else
        Open<UIPopupChatBlock>(m_entry);
}

} // namespace lantern
