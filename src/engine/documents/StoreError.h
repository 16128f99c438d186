// The exceptions of the document store. what() is for a log; the type says what can be done about it.
#pragma once

#include <stdexcept>
#include <string>

namespace lantern {

// An operation that failed.
struct StoreError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The access rules refuse it. A retry is pointless.
struct AccessDenied : StoreError
{
    using StoreError::StoreError;
};

// A stored value can't be read. Others aren't affected.
struct ValueUnreadable : StoreError
{
    using StoreError::StoreError;
};

// --- only where the world is a file of this machine ---

// The disk is full. The game can go on once there is space.
struct DiskFull : StoreError
{
    using StoreError::StoreError;
};

// The user has no right to write the world's file or into its folder.
struct NoRightToWrite : StoreError
{
    using StoreError::StoreError;
};

// The world's file is damaged, emptied or no world at all. A backup can replace it.
struct WorldUnreadable : StoreError
{
    using StoreError::StoreError;
};

// Throws the one of these that fits the errno of a file operation.
[[noreturn]] void ThrowFileError(int error, const std::string& text);

// --- only where the world is behind a service ---

// The session has ended: the account was blocked, deleted or signed out. Only another sign-in helps.
struct SessionOver : AccessDenied
{
    using AccessDenied::AccessDenied;
};

// The world was restored from a backup that lacks writes of this client, which has to read everything again.
struct WorldRolledBack : StoreError
{
    using StoreError::StoreError;
};

// The world can't be reached at the moment, even after retries. A write may have arrived without its answer: a later
// retry should write the current state, such as a newer save.
struct ConnectionLost : StoreError
{
    using StoreError::StoreError;
};

// The world was reached, but didn't answer in time.
struct TimedOut : ConnectionLost
{
    using ConnectionLost::ConnectionLost;
};

// The server isn't the one that the world's address names, or can't prove it.
struct UntrustedWorld : ConnectionLost
{
    using ConnectionLost::ConnectionLost;
};

// Its certificate isn't valid now: it wasn't renewed, or this machine's clock is wrong.
struct CertificateExpired : UntrustedWorld
{
    using UntrustedWorld::UntrustedWorld;
};

// No new account for this player: too many were made from the same network today.
struct AccountLimitReached : StoreError
{
    using StoreError::StoreError;
};

// The protocol versions of client and server don't match: one of them is too old. The text says which.
struct OtherVersion : StoreError
{
    using StoreError::StoreError;
};

} // namespace lantern
