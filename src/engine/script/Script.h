// Plays the game from a script, a line for each step:
//
//     tap UIPopupPost/btnAll       the end of a path is enough, or a place: tap 0,-600
//     expect text Claim all
//     expect Gold >= 100           a value of the game, or the text of a thing
//     shot post.png
//
// All words: `help`. Fingers and keys take the same way as a player's. Whatever is to be tapped or expected may take a
// few seconds to come. The first line that fails ends the game with a message; typed lines are answered one by one
// while the game waits.
#pragma once

#include "engine/async/Task.h"
#include "engine/draw/Bitmap.h"
#include "engine/scene/Geometry.h"
#include "engine/script/ScriptSource.h"

#include <filesystem>
#include <string>

namespace lantern {

class Script
{
public:
    Script(const std::string& file, int firstLine, std::filesystem::path pictures);
    ~Script();

    // Plays from now on, whenever the application takes its input.
    void Start();
    // The game is over: lines that are left can't be played any more.
    void End();

    // File, line and reason where it failed; empty when all went as expected.
    const std::string& GetFailure() const { return m_failure; }
    // The line to go on with when the script has asked for a new start of the game; 0 when it has not.
    int GetRestartLine() const { return m_restartLine; }

    TaskScope GetTaskScope() const { return m_scope; } // it outlives sessions

private:
    struct BuiltInCommand;
    static const BuiltInCommand Commands[];

    Task<> Run();
    Task<> ExecuteLine(std::string line);
    Task<> Frame(); // the next moment of input
    Task<> RunSeconds(double seconds);
    Task<Vec2> FindPlace(std::string target);
    Task<> Press(std::string target, double seconds);

    Task<> Wait(std::string time);
    Task<> Skip(std::string time);
    Task<> PauseGame(std::string time);
    Task<> Tap(std::string target);
    Task<> Hold(std::string arguments);
    Task<> Drag(std::string arguments);
    Task<> Type(std::string text);
    Task<> Back(std::string);
    Task<> Close(std::string);
    Task<> Restart(std::string delay);
    Task<> Resize(std::string size);
    Task<> Expect(std::string what);
    Task<> Await(std::string what);
    Task<> WaitUntil(std::string what, double patience);
    Task<> Shot(std::string file);
    Task<> Film(std::string arguments);
    Task<> Tree(std::string path);
    Task<> Help(std::string);
    Task<> Quit(std::string);

    void Save(const Bitmap& bitmap, const std::string& file);
    void Fail(const std::string& line, const std::string& complaint);

    ScriptSource m_source;
    std::string m_name;
    std::filesystem::path m_pictures;
    TaskScope m_scope = TaskScope::Create();
    std::optional<Pending<bool>> m_input;
    std::string m_answer; // what the line has to tell
    bool m_finished = false;
    std::string m_failure;
    int m_restartLine = 0;
    double m_restartDelay = 0; // seconds until the game starts again
};

} // namespace lantern
