// Shows pages to browsers, to each for one moment: what it asks for has to be here soon, whoever comes with many
// connections has few at a time, and none of them takes a thread before it has asked.
#pragma once

#include "engine/device/WebRequest.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace lantern {

struct PageVisit
{
    std::string path;
    std::optional<WebForm> form; // that the browser brings along
};

// Texts are shown as they are, whatever they hold.
struct WebPage
{
    std::string title; // empty: there is no such page
    std::string text;
    std::string next = {}; // where the browser goes on at once, with this form
    WebForm form = {};
};

struct PageServerSettings
{
    // And its key: for everybody, over HTTPS, and read anew when it changes. Without: for this machine, over HTTP.
    std::filesystem::path certificate;
    std::filesystem::path key;
    uint16_t port = 0;    // 0: any that is free
    int threads = 1;      // which find out what to show
    size_t mostOfOne = 0; // connections at once from one address, or one network of IPv6; 0: any number
    std::chrono::milliseconds longestRequest{10000}; // as a whole, however evenly it comes
};

class PageServer
{
public:
    using Show = std::function<WebPage(const PageVisit&)>; // called on threads of this object
    // Throws std::exception when the port, or a file, can't be used.
    PageServer(const PageServerSettings& settings, Show show);
    ~PageServer(); // once everybody has the page that he asked for

    uint16_t GetPort() const;

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace lantern
