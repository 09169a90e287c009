// The maker's server among the driver's files: two halves, each a program or a library, and the library of
// requests. They are registered for an exchange when nobody has done so before.
#pragma once

#include <windows.h>
#include <string>
#include <vector>

/// Whether both halves of the server are among the driver's files.
bool FindBidiServer(HANDLE printer);

/// Whether every class of the server can make its object. Needs a ComApartment on this thread.
bool areServersRegistered();

/// Registers what is missing. Whoever is the last to need it takes back just that.
class RegisteredServers {
public:
    explicit RegisteredServers(HANDLE printer);
    ~RegisteredServers();
    RegisteredServers(const RegisteredServers&) = delete;
    RegisteredServers& operator=(const RegisteredServers&) = delete;

    /// Whether everything is there now.
    explicit operator bool() const { return isComplete; }

private:
    bool isComplete = false;
};
