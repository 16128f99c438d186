#include "engine/web/WebPage.h"

#include <fmt/format.h>

namespace lantern {

namespace {

std::string Escape(std::string_view text)
{
    std::string escaped;
    for (const char letter : text)
        if (std::string_view("&<>\"'").find(letter) == std::string_view::npos)
            escaped += letter;
        else
            escaped += fmt::format("&#{};", static_cast<int>(letter));
    return escaped;
}

std::string Write(const WebPage& page)
{
    std::string text = fmt::format(
        R"(<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{}</title>
<body style="margin:0;display:grid;place-content:center;height:100vh;background:#141a2e;color:#ffd98a;
font:24px sans-serif;text-align:center"><p style="margin:1em">{}</p>
)",
        Escape(page.title), Escape(page.text));
    if (page.formUrl.empty())
        return text;
    text += fmt::format(R"(<form method="post" action="{}">)", Escape(page.formUrl));
    for (const auto& [name, value] : page.form)
        text += fmt::format(R"(<input type="hidden" name="{}" value="{}">)", Escape(name), Escape(value));
    return text + fmt::format("<button style=\"font:inherit\">{}</button></form>\n"
                              "<script>document.forms[0].submit()</script>\n",
                              Escape(page.title));
}

} // namespace

PageResponse::PageResponse(const WebPage& page) : status(page.title.empty() ? 404 : 200), body(Write(page)) {}

} // namespace lantern
