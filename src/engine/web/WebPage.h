// Requests for pages of a WebServer, and the answers.
#pragma once

#include "engine/web/WebRequest.h"

#include <optional>
#include <string>

namespace lantern {

struct PageRequest
{
    std::string path;
    std::optional<WebForm> form;   // that the browser posts
    std::string rateLimitKey = {}; // the client's network; see ClientAddress.h
};

// Texts are shown as they are, whatever they hold.
struct WebPage
{
    std::string title; // empty: there is no such page
    std::string text;
    std::string formUrl = {}; // to which the browser posts `form` at once
    WebForm form = {};
};

struct PageResponse
{
    PageResponse() = default; // there is no such page
    PageResponse(const WebPage& page);
    PageResponse(unsigned givenStatus, std::string givenType, std::string givenBody)
        : status(givenStatus),
          type(std::move(givenType)),
          body(std::move(givenBody))
    {
    }

    unsigned status = 404;
    std::string type = "text/html";
    std::string body;
};

} // namespace lantern
