// Settings that each player has on this device, such as automatic matches. They are stored in the device's preferences
// under the player's key, so that the next player who signs in neither sees nor changes them.
//
//     PlayerSettings::Get().Select(Player().GetUserServerKey()); // at sign-in
//     PlayerSettings::Get().Write("OptionArenaAuto", true);
#pragma once

#include "engine/device/Preferences.h"

#include <string>
#include <utility>

namespace lantern {

class PlayerSettings
{
public:
    static PlayerSettings& Get();

    bool Select(std::string player); // true if it was another one before
    void Reset() const;              // to the defaults, for a player who starts over

    template <class T>
    T Read(std::string_view name, T byDefault) const
    {
        return Preferences::Get().Read(GetKey(name), byDefault);
    }
    void Write(std::string_view name, nlohmann::json value) const
    {
        Preferences::Get().Write(GetKey(name), std::move(value));
    }

private:
    std::string GetKey(std::string_view name) const { return std::string(name) + m_player; }

    std::string m_player;
};

} // namespace lantern
