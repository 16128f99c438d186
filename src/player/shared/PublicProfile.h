// Profile of a player that other players see: in guilds, guild wars and their battle log.
#pragma once

#include "core/AppTypes.h"
#include "player/PlayerFields.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <string>

namespace lantern {

class PublicProfile
{
public:
    const std::string& GetAAUID() const { return m_userId; }
    void SetAAUID(std::string id) { m_userId = std::move(id); }
    ServerType GetServerType() const { return m_eServerType; }
    void SetServerType(ServerType server) { m_eServerType = server; }
    int GetProfileID() const { return m_profileId; } // hero in the profile picture
    void SetProfileID(int charId) { m_profileId = charId; }
    int GetCostumeID() const { return m_costumeId; }
    void SetCostumeID(int costumeId) { m_costumeId = costumeId; }
    const std::string& GetNickName() const { return m_nickName; }
    void SetNickName(std::string name) { m_nickName = std::move(name); }
    std::int64_t GetLevel() const { return m_level; }
    void SetLevel(std::int64_t level) { m_level = level; }
    std::int64_t GetStageBest() const { return m_stageBest; }
    void SetStageBest(std::int64_t stage) { m_stageBest = stage; }

    // Unique among all servers.
    std::string GetMemberKey() const { return m_userId + "_" + std::string(EnumName(m_eServerType)); }

    // Without the best stage, which some documents lack.
    void VisitFields(DocumentFields& fields)
    {
        fields.Required(PlayerField::UserId, m_userId);
        fields.Required("ServerType", m_eServerType);
        fields.Required("ProfileID", m_profileId);
        fields.Optional("CostumeID", m_costumeId);
        fields.Required("NickName", m_nickName);
        fields.Required("Level", m_level);
    }

protected:
    std::int64_t m_stageBest = 1;

private:
    std::string m_userId;
    ServerType m_eServerType = ServerType::NONE;
    int m_profileId = 0;
    int m_costumeId = 0;
    std::string m_nickName;
    std::int64_t m_level = 1;
};

} // namespace lantern
