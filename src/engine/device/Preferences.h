// The settings of a player on this machine, as names and values:
//
//     float volume = Preferences::Get().Read("OptionBGM", 0.7f);
//     Preferences::Get().Write("OptionBGM", 0.5f); // in the file when this returns
//
// Two games may share the file: each writes only what it changes. An unreadable line affects no other setting.
#pragma once

#include <filesystem>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace lantern {

class Preferences
{
public:
    static Preferences& Get(); // of the profile
    explicit Preferences(std::filesystem::path file);

    // The default also if the stored value has another type.
    template <class T>
    T Read(const std::string& name, T byDefault) const;
    std::string Read(const std::string& name, const char* byDefault) const
    {
        return Read(name, std::string(byDefault));
    }

    void Write(const std::string& name, nlohmann::json value) { Store({{name, std::move(value)}}, false); }
    void Remove(const std::string& name) { Store({{name, nullptr}}, false); }
    void RemoveEndingWith(std::string_view suffix);              // all whose names end so
    void Rename(const std::string& from, const std::string& to); // if it is set
    void Save() { Store(nlohmann::json::object(), true); }       // so that it survives a power cut, too

private:
    void Load();
    void Store(const nlohmann::json& changes, bool survivesPowerCut);

    std::filesystem::path m_file;
    nlohmann::json m_values = nlohmann::json::object();
    nlohmann::json m_unsaved = nlohmann::json::object(); // changes that couldn't be written yet; null removes
};

template <class T>
T Preferences::Read(const std::string& name, T byDefault) const
{
    const auto value = m_values.find(name);
    if (value == m_values.end())
        return byDefault;
    if constexpr (std::is_same_v<T, bool>)
        return value->is_boolean() ? value->template get<bool>() : byDefault;
    else if constexpr (std::is_integral_v<T>)
        return value->is_number_integer() && std::in_range<T>(value->template get<int64_t>()) ? value->template get<T>()
                                                                                              : byDefault;
    else if constexpr (std::is_floating_point_v<T>)
        return value->is_number() ? value->template get<T>() : byDefault;
    else
        return value->is_string() ? value->template get<T>() : byDefault;
}

} // namespace lantern
