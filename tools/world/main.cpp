// Administration of a world: versions, blocked players, backups, transfer to another database.
#include "cloud/Collections.h"
#include "cloud/LoginDocument.h"
#include "cloud/Moderation.h"
#include "cloud/WorldClock.h"
#include "cloud/WorldStore.h"
#include "core/GameDate.h"
#include "engine/app/CommandLine.h"
#include "engine/device/PrivilegeDrop.h"
#include "engine/documents/AccountTables.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/documents/WorldBackups.h"
#include "engine/documents/WorldTransfer.h"
#include "net/WorldHost.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <sys/stat.h>
#include <variant>

namespace lantern {

namespace {

using Arguments = std::vector<std::string>;

// Three whole numbers. Anything else would keep all players from starting the game.
std::string CheckVersion(const std::string& text)
{
    // At most nine digits are read per number, so each fits an int. %n stores how many characters
    // were read and isn't counted in the result: "1.2.3" gives 3 and an end of 5, while "1.2.3b"
    // also ends at 5 but has 6 characters and is refused.
    int major = 0, minor = 0, patch = 0, end = 0;
    if (std::sscanf(text.c_str(), "%9d.%9d.%9d%n", &major, &minor, &patch, &end) != 3 ||
        end != static_cast<int>(text.size()))
        throw ArgumentError("Invalid version \"" + text + "\": expected one such as 1.2.3.");
    return text;
}

std::string CheckPart(const std::string& name)
{
    // The name must parse and also equal a member's name exactly. The list of names serves the
    // error message as well.
    const auto kind = ParseEnum<ServerConfigKind>(name);
    std::vector<std::string> names;
    for (const ServerConfigKind member : EnumMembers<ServerConfigKind>())
        names.emplace_back(EnumName(member));
    if (!kind || std::find(names.begin(), names.end(), name) == names.end())
        throw ArgumentError(fmt::format("Unknown part \"{}\"; the parts are {}.", name, fmt::join(names, ", ")));
    return name;
}

int CheckDay(const std::string& text)
{
    // Both the characters read and the whole length must be 8: "2027115" stops at 7, and
    // "20270115x" is 9 long.
    int day = 0, end = 0;
    if (std::sscanf(text.c_str(), "%8d%n", &day, &end) != 1 || end != 8 || text.size() != 8)
        throw ArgumentError("Invalid day \"" + text + "\": expected one such as 20270115.");
    return day;
}

void Show(DocumentTransaction& documents, const Arguments&)
{
    // A missing minimum version is printed as such, and a closed part whose text isn't a string
    // gets an empty one.
    const Document login = documents.Get(LoginDocument).data;
    fmt::print("minimum version {}\n", login.Get<std::string>(LoginField::LowestVersion, "none: no client can start"));
    for (const auto& [name, text] : login.GetMap(LoginField::ClosedParts))
        fmt::print("closed          {}  {}\n", name, text.As<std::string>() ? *text.As<std::string>() : "");
}

void SetVersion(DocumentTransaction& documents, const Arguments& arguments)
{
    // CheckVersion throws before Merge is called, so an invalid version never reaches the login
    // document.
    documents.Merge(LoginDocument, {{LoginField::LowestVersion, CheckVersion(arguments[1])}});
}

void SetReview(DocumentTransaction& documents, const Arguments& arguments)
{
    documents.Merge(LoginDocument, {{LoginField::ReviewedVersion, CheckVersion(arguments[1])}});
}

void Close(DocumentTransaction& documents, const Arguments& arguments)
{
    // The text is optional; without it the part is closed with an empty one. The nested document
    // names just this part, which relies on Merge to leave other closed parts alone.
    const std::string text = arguments.size() > 2 ? arguments[2] : "";
    documents.Merge(LoginDocument, {{LoginField::ClosedParts, Document{{CheckPart(arguments[1]), text}}}});
}

void Open(DocumentTransaction& documents, const Arguments& arguments)
{
    // DeleteField takes the place of the text that Close stores, so the part's entry goes away
    // instead of becoming empty.
    documents.Merge(LoginDocument, {{LoginField::ClosedParts, Document{{CheckPart(arguments[1]), DeleteField}}}});
}

void Broadcast(DocumentTransaction& documents, const Arguments& arguments)
{
    // The field is named after the server's time in seconds, as in "1800000000:GM", so messages
    // sent in different seconds don't replace each other.
    const std::string name = std::to_string(GameUtil::GetServerTimeSeconds()) + ":GM";
    documents.Merge({std::string(Collections::SystemChat), "SYSTEM"},
                    {{name, Document{{"S", arguments[1]}, {"P", 0}, {"L", 1}}}});
}

// The id of the player with this id or nickname.
std::string FindPlayer(DocumentTransaction& documents, const std::string& player)
{
    // An id is returned without looking it up. Whether the player exists shows later, when the
    // callers pass the result of their change to CheckHasData.
    if (IsUserId(player))
        return player;
    // The nickname is lowered before the comparison, so the query depends on the stored field
    // being in the same form.
    const auto named =
        documents.Query(DocumentQuery(std::string(Collections::NickName), "NickName").Equals(LowerName(player)));
    if (named.empty())
        throw ArgumentError("No player is named \"" + player + "\".");
    // The player's id is the part of the document's id before the first underscore: "42_a" gives
    // "42". Without an underscore, the whole id is returned.
    return named.front().id.substr(0, named.front().id.find('_'));
}

void CheckHasData(bool bHasData)
{
    // SetBlocked and SetChatBan report false if there was nothing to change for this player. The
    // exception makes the command fail visibly instead of ending as if it had worked.
    if (!bHasData)
        throw ArgumentError("This player has no saved data.");
}

void Block(DocumentTransaction& documents, AccountTables& accounts, const Arguments& arguments)
{
    // Sessions end only after the block has been set, and not at all for a player without data.
    // Both steps run in the same Write call.
    const std::string id = FindPlayer(documents, arguments[1]);
    CheckHasData(SetBlocked(documents, id, true));
    accounts.EndSessions(id);
}

void Unblock(DocumentTransaction& documents, const Arguments& arguments)
{
    CheckHasData(SetBlocked(documents, FindPlayer(documents, arguments[1]), false));
}

void Mute(DocumentTransaction& documents, const Arguments& arguments)
{
    // The ban is stored as a day in the form 20270115, which Unmute replaces by 0.
    CheckHasData(SetChatBan(documents, FindPlayer(documents, arguments[1]), CheckDay(arguments[2])));
}

void Unmute(DocumentTransaction& documents, const Arguments& arguments)
{
    CheckHasData(SetChatBan(documents, FindPlayer(documents, arguments[1]), 0));
}

void ConfirmClock(DocumentTransaction& documents, const Arguments&)
{
    TrustClock(documents, Clock::Get().GetUtcNow());
}

void Transfer(const Arguments& arguments)
{
    // The target is a folder. The world is always addressed as "world.db" in it, whether that is
    // the world itself or a file with the address of a database.
    const std::filesystem::path target = arguments[1];
    // Prepared from the source folder before the transfer starts. The copying itself is passed on
    // as a callback, so TransferWorld decides when it runs.
    const auto copyCertificate = PrepareCertificateCopy(GetWorldFile().parent_path());
    TransferWorld(GetWorldFile(), target / "world.db", [&] { copyCertificate(target); });
    fmt::print("The world was copied and verified. The original is unchanged.\n");
    if (IsInPostgres(target / "world.db"))
        fmt::print("The server makes no backups of a PostgreSQL database: set them up as described in\n"
                   "docs/hosting.md, \"Backup and restore\".\n");
}

void Remove(DocumentTransaction& documents, const Arguments& arguments)
{
    const DocumentReference document{arguments[1], arguments[2]};
    // Checked first so that a mistyped collection or document is reported instead of passing as a
    // successful removal.
    if (!documents.Get(document).exists)
        throw ArgumentError("This document doesn't exist.");
    documents.Remove(document);
}

// --- the world's file, which may be damaged ---

std::filesystem::path GetFile()
{
    // The commands to check, copy and restore get their path here, since they work on a file and
    // can't handle a world kept in a database server.
    if (IsInPostgres(GetWorldFile()))
        throw ArgumentError("This world is stored in PostgreSQL; use pg_dump and pg_restore.");
    return GetWorldFile();
}

void PrintCheck(const std::string& name, const std::filesystem::path& file)
{
    std::vector<std::string> problems;
    // A StoreError counts as a problem of this one file, so Check goes on to the remaining
    // backups. Further problems are indented by 17 spaces, the width of the name column and the
    // space after it.
    try {
        problems = CheckWorldFile(file);
    } catch (const StoreError& error) {
        problems = {error.what()};
    }
    fmt::print("{:16} {}\n", name,
               problems.empty() ? "intact" : fmt::format("{}", fmt::join(problems, "\n                 ")));
}

void Check(const Arguments&)
{
    // The world comes first, then its unreadable documents, then each backup with its number and
    // day. The numbers are those that "restore" accepts.
    const std::filesystem::path world = GetFile();
    PrintCheck("world", world);
    for (const std::string& document : FindUnreadableDocuments(world))
        fmt::print("{:16} {}\n", "unreadable", document);
    for (const WorldBackups::Backup& backup : WorldBackups(world).List())
        PrintCheck(fmt::format("{:4} {}", backup.number, backup.day), backup.file);
}

void BackUp(const Arguments&)
{
    const WorldBackups::Backup backup = WorldBackups(GetFile()).Make();
    fmt::print("Saved backup {} as {}.\n", backup.number, backup.file.string());
}

void Restore(const Arguments& arguments)
{
    const WorldBackups backups(GetFile());
    // Without a number, the backup found intact is used.
    std::optional<WorldBackups::Backup> backup = backups.FindIntact();
    if (arguments.size() > 1) {
        const std::vector<WorldBackups::Backup> all = backups.List();
        // Numbers are compared as text, so "3" finds backup 3 but "03" doesn't.
        const auto chosen =
            std::ranges::find(all, arguments[1], [](const auto& copy) { return std::to_string(copy.number); });
        // The end test must come first, as chosen can't be dereferenced without a match. A chosen
        // backup that is damaged gives no backup at all: the user asked for this one, so no other
        // takes its place.
        backup = chosen != all.end() && CheckWorldFile(chosen->file).empty() ? std::optional(*chosen) : std::nullopt;
    }
    if (!backup)
        throw ArgumentError("This backup is missing or damaged; \"check\" lists all backups.");
    backups.Restore(backup->file);
    fmt::print("Restored backup {} of {}.\n", backup->number, backup->day);
}

// A row of the command table, which serves the help text, the check of the arguments and the call
// itself.
struct Command
{
    std::string_view name;
    std::string_view arguments;
    // For "close PART [TEXT]" the limits are 2 and 3: the name and the part, with or without the
    // text.
    size_t minArguments; // with the command's name
    size_t maxArguments;
    std::string_view help;
    // Run picks the alternative by its index, so reordering these types means changing the indexes
    // there too.
    std::variant<void (*)(DocumentTransaction&, const Arguments&),
                 void (*)(DocumentTransaction&, AccountTables&, const Arguments&),
                 void (*)(const Arguments&)> // without an open database
        run;
};

// Adding a row is enough to make a command available. Its limits must cover the arguments its
// function reads, because most functions index them without a test.
constexpr Command Commands[] = {
    {"show", "", 1, 1, "show the minimum version and closed parts; creates a missing world", Show},
    {"version", "1.2.3", 2, 2, "set the minimum version of clients", SetVersion},
    {"review", "1.2.3", 2, 2, "set the version that an app store is reviewing", SetReview},
    {"close", "PART [TEXT]", 2, 3, "close a part for later sign-ins: Game, Chat, Guild, Event ...", Close},
    {"open", "PART", 2, 2, "open it again", Open},
    {"say", "TEXT", 2, 2, "show a message to all players; \"GameEnd\" ends the game for all", Broadcast},
    {"block", "PLAYER", 2, 2, "block an account, by nickname or id", Block},
    {"unblock", "PLAYER", 2, 2, "unblock it", Unblock},
    {"mute", "PLAYER 20270115", 3, 3, "ban a player from chat, except guild chat, through this day", Mute},
    {"unmute", "PLAYER", 2, 2, "lift the ban", Unmute},
    {"clock", "", 1, 1, "confirm this machine's clock after a long pause, so that old data expires", ConfirmClock},
    {"carry", "FOLDER", 2, 2, "copy the stopped world to another folder, or to the database it names", Transfer},
    {"remove", "COLLECTION DOCUMENT", 3, 3, "delete a document, even an unreadable one", Remove},
    {"check", "", 1, 1, "verify the world and its backups, and list unreadable documents", Check},
    {"copy", "", 1, 1, "back up the world now; this also happens once a day", BackUp},
    {"restore", "[NUMBER]", 1, 2, "restore a backup, by default the newest; keeps the replaced world", Restore},
};

std::string DescribePurpose()
{
    std::string text =
        "Administers a world. Its folder holds the world itself, or a file \"world.db\" with the address of a\n"
        "PostgreSQL database: postgresql://USER@HOST/DATABASE\n";
    // The name and its arguments are joined first and then padded to 28 characters, which aligns
    // the help texts.
    for (const Command& command : Commands)
        text += fmt::format("\n  {:28} {}", fmt::format("{} {}", command.name, command.arguments), command.help);
    return text;
}

void Run(const Arguments& arguments)
{
    // Needs at least one argument; main supplies "show" if none was given.
    const auto command = std::ranges::find(Commands, arguments.front(), &Command::name);
    if (command == std::end(Commands))
        throw ArgumentError("Unknown command \"" + arguments.front() + "\"; --help lists the commands.");
    // From here on, a command can rely on having its required arguments.
    if (arguments.size() < command->minArguments || arguments.size() > command->maxArguments)
        throw ArgumentError(fmt::format("Usage: {} {}", command->name, command->arguments));
    // Set before any file is created, as it affects only new ones: a file requested with mode 0666
    // gets 0600.
    umask(077); // the world and its backups are private to the owner
    // A named object, so it lasts until the command has finished.
    const PrivilegeDrop drop(GetWorldFile().parent_path());
    // These commands return before the database is opened, so they also work on a file that can't
    // be opened, and a transfer doesn't find the world held open by this process.
    if (const auto* run = std::get_if<2>(&command->run))
        return (*run)(arguments);
    const WorldDefinition world = MakeGameWorld();
    DocumentDatabase database(GetWorldFile(), world);
    AccountTables accounts(database.GetSql(), world);
    // The whole command runs in one transaction, so its lookups and changes belong together. An
    // exception from a command leaves through this call and reaches main.
    database.Write([&](DocumentTransaction& documents) {
        if (const auto* run = std::get_if<1>(&command->run))
            (*run)(documents, accounts, arguments);
        else
            std::get<0>(command->run)(documents, arguments);
    });
}

} // namespace

} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    CommandLine line(DescribePurpose());
    CommonOptions common(line, {"--world FOLDER", "--date"});
    Arguments arguments;
    line.AddPositional("COMMAND", "one of the above, by default \"show\"", arguments);
    line.Parse(argc, argv);
    // Also keeps the list from being empty, which Run requires.
    if (arguments.empty())
        arguments = {"show"};
    // An exception from the command is printed and gives exit code 1; otherwise main ends with 0.
    try {
        Run(arguments);
    } catch (const std::exception& error) {
        fmt::print(stderr, "world: {}\n", error.what());
        return 1;
    }
}
