// What can go wrong between the game and its documents. what() says why, for a log; the type says what to do about it.
#pragma once

#include <stdexcept>
#include <string>

namespace lantern {

// An operation that failed.
struct StoreError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The rules of access refuse it, and would again.
struct AccessDenied : StoreError
{
    using StoreError::StoreError;
};

// A stored value can't be read. All others are as good as ever.
struct ValueUnreadable : StoreError
{
    using StoreError::StoreError;
};

// --- only where the world is a file of this machine ---

// The disk has no room left. Who makes some can go on.
struct DiskFull : StoreError
{
    using StoreError::StoreError;
};

// Whoever plays has no right to write the world's file or into its folder.
struct NoRightToWrite : StoreError
{
    using StoreError::StoreError;
};

// The world's file is damaged, emptied or something else altogether. A copy may take its place.
struct WorldUnreadable : StoreError
{
    using StoreError::StoreError;
};

// One of these for what the system says about a file (errno).
[[noreturn]] void ThrowByCause(int cause, const std::string& text);

// --- only where the world is behind a service ---

// The session that asks isn't open any more: the account was closed, deleted or signed out. Signing in helps, or
// nothing.
struct SessionOver : AccessDenied
{
    using AccessDenied::AccessDenied;
};

// The world has gone back to a copy, and lacks what this game has written. It is to be read anew.
struct WorldRolledBack : StoreError
{
    using StoreError::StoreError;
};

// The world can't be reached at the moment, though it was tried for a while. The same may work later. A write may have
// arrived without its answer: who tries again writes what holds by then, such as a newer save.
struct ConnectionLost : StoreError
{
    using StoreError::StoreError;
};

// The world was reached, but didn't answer in time.
struct TimedOut : ConnectionLost
{
    using ConnectionLost::ConnectionLost;
};

// What answers isn't the world that its address names, or can't prove it.
struct UntrustedWorld : ConnectionLost
{
    using ConnectionLost::ConnectionLost;
};

// Its certificate isn't valid now: it wasn't renewed, or this machine's clock is wrong.
struct CertificateExpired : UntrustedWorld
{
    using UntrustedWorld::UntrustedWorld;
};

// The player has no account yet, and too many others have got one from his network today.
struct AccountLimitReached : StoreError
{
    using StoreError::StoreError;
};

// Game and world don't understand each other: one of them is too old. The text says which.
struct OtherVersion : StoreError
{
    using StoreError::StoreError;
};

} // namespace lantern
