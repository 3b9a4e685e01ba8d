// Files, INI files, events, threads, time, modules and processes of the platform.
//
// A failed call returns null, FALSE or -1 and sets GetLastError; nothing here throws or ends the program. Paths are
// Windows paths in the ANSI code page; plat::HostPath (crt.h) says where they lie on this machine.
#pragma once

#include <map>
#include <mutex>
#include <string>

#include "platform/types.h"

// ---- Errors: one value for each thread ----

constexpr DWORD ERROR_SUCCESS = 0;
constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
constexpr DWORD ERROR_ACCESS_DENIED = 5;
constexpr DWORD ERROR_INVALID_HANDLE = 6;
constexpr DWORD ERROR_NOT_ENOUGH_MEMORY = 8;
constexpr DWORD ERROR_NOT_READY = 21;
constexpr DWORD ERROR_HANDLE_EOF = 38;
constexpr DWORD ERROR_INVALID_PARAMETER = 87;
constexpr DWORD ERROR_DISK_FULL = 112;
constexpr DWORD ERROR_INSUFFICIENT_BUFFER = 122;
constexpr DWORD ERROR_MOD_NOT_FOUND = 126;
constexpr DWORD ERROR_PROC_NOT_FOUND = 127;
constexpr DWORD ERROR_NEGATIVE_SEEK = 131;
constexpr DWORD ERROR_ALREADY_EXISTS = 183;
constexpr DWORD ERROR_MORE_DATA = 234;

DWORD GetLastError();
void SetLastError(DWORD code);

// ---- Files ----

constexpr DWORD GENERIC_READ = 0x80000000;
constexpr DWORD GENERIC_WRITE = 0x40000000;
constexpr DWORD FILE_SHARE_READ = 1;
constexpr DWORD FILE_SHARE_WRITE = 2;
constexpr DWORD CREATE_ALWAYS = 2;
constexpr DWORD OPEN_EXISTING = 3;
constexpr DWORD OPEN_ALWAYS = 4;
constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x1;
constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
constexpr DWORD FILE_FLAG_SEQUENTIAL_SCAN = 0x08000000;
constexpr DWORD FILE_BEGIN = 0;
constexpr DWORD FILE_CURRENT = 1;
constexpr DWORD FILE_END = 2;
constexpr DWORD INVALID_SET_FILE_POINTER = 0xFFFFFFFF;
constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;
constexpr DWORD INVALID_FILE_SIZE = 0xFFFFFFFF;
constexpr int MAX_PATH = 260;

struct WIN32_FIND_DATAA {
    DWORD dwFileAttributes;
    DWORD nFileSizeLow;
    char cFileName[MAX_PATH];
};

// Sharing and attributes are accepted and not enforced. Opening a folder fails with ERROR_ACCESS_DENIED.
HANDLE CreateFileA(const char* path, DWORD access, DWORD share, void* security, DWORD disposition, DWORD attributes,
                   HANDLE pattern);
// A read at the end of the file succeeds with a short count.
BOOL ReadFile(HANDLE file, void* buffer, DWORD count, DWORD* done, void* overlapped);
BOOL WriteFile(HANDLE file, const void* buffer, DWORD count, DWORD* done, void* overlapped);
DWORD SetFilePointer(HANDLE file, LONG distance, LONG* distanceHigh, DWORD origin);
DWORD GetFileSize(HANDLE file, DWORD* sizeHigh);
// Files, events, threads and mappings. A dead handle gives FALSE and ERROR_INVALID_HANDLE. FALSE for a file may also
// mean that what was written is lost; its handle is dead then too.
BOOL CloseHandle(HANDLE handle);
BOOL DeleteFileA(const char* path);
constexpr DWORD MOVEFILE_REPLACE_EXISTING = 1;
// Waits for the disk: a power cut leaves the old file or the moved one under that name, whole.
BOOL MoveFileExA(const char* from, const char* to, DWORD flags);

// The first match in name order; `*` and `?` in the last component. A path that ends with a separator finds nothing.
HANDLE FindFirstFileA(const char* path, WIN32_FIND_DATAA* data);
BOOL FindClose(HANDLE find);
DWORD GetFileAttributesA(const char* path);
BOOL CreateDirectoryA(const char* path, void* security);
// The length of the full path; when `size` is too small, the size needed.
DWORD GetFullPathNameA(const char* name, DWORD size, char* buffer, char** filePart);

// ---- Drives ----

constexpr UINT DRIVE_NO_ROOT_DIR = 1;
constexpr UINT DRIVE_REMOVABLE = 2;
constexpr UINT DRIVE_FIXED = 3;
constexpr UINT DRIVE_CDROM = 5;

DWORD GetLogicalDriveStringsA(DWORD size, char* buffer);
UINT GetDriveTypeA(const char* root);
BOOL GetVolumeInformationA(const char* root, char* label, DWORD labelSize, DWORD* serial, DWORD* maxComponent,
                           DWORD* flags, char* fileSystem, DWORD fileSystemSize);
constexpr UINT SEM_FAILCRITICALERRORS = 1;
UINT SetErrorMode(UINT mode);

// ---- INI files ----

DWORD GetPrivateProfileStringA(const char* section, const char* key, const char* fallback, char* buffer, DWORD size,
                               const char* file);
UINT GetPrivateProfileIntA(const char* section, const char* key, INT fallback, const char* file);
// A null text deletes the key.
BOOL WritePrivateProfileStringA(const char* section, const char* key, const char* text, const char* file);

// ---- Single instance ----

constexpr DWORD PAGE_READONLY = 2;
// Only a marker: nothing is ever mapped. Sets ERROR_ALREADY_EXISTS, beside a good handle, while another holder lives.
HANDLE CreateFileMappingA(HANDLE file, void* security, DWORD protection, DWORD sizeHigh, DWORD sizeLow,
                          const char* name);

// ---- Events, threads, locks ----

constexpr DWORD INFINITE = 0xFFFFFFFF;
constexpr DWORD WAIT_OBJECT_0 = 0;
constexpr DWORD WAIT_TIMEOUT = 258;
constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

HANDLE CreateEventA(void* security, BOOL manualReset, BOOL initiallySet, const char* name);
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);
// Events, and threads, which are signalled from their end on.
DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds);
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* objects, BOOL all, DWORD milliseconds);

struct CRITICAL_SECTION {
    std::recursive_mutex mutex;
};
void InitializeCriticalSection(CRITICAL_SECTION* section);
void EnterCriticalSection(CRITICAL_SECTION* section);
void LeaveCriticalSection(CRITICAL_SECTION* section);
void DeleteCriticalSection(CRITICAL_SECTION* section);

// The thread's handle, 0 on failure.
uintptr_t _beginthreadex(void* security, unsigned stackSize, unsigned(WINAPI* function)(void*), void* argument,
                         unsigned flags, unsigned* id);
constexpr int THREAD_PRIORITY_NORMAL = 0;
constexpr int THREAD_PRIORITY_TIME_CRITICAL = 15;
constexpr int THREAD_PRIORITY_ERROR_RETURN = 0x7FFFFFFF;
HANDLE GetCurrentThread();
int GetThreadPriority(HANDLE thread);
BOOL SetThreadPriority(HANDLE thread, int priority);
// The thread stops at its next wait, Sleep or ReadFile, and never while it holds a critical section.
DWORD SuspendThread(HANDLE thread);
DWORD ResumeThread(HANDLE thread);
void Sleep(DWORD milliseconds);

// ---- Time ----

struct SYSTEMTIME {
    WORD wYear, wMonth, wDayOfWeek, wDay, wHour, wMinute, wSecond, wMilliseconds;
};

constexpr DWORD LOCALE_USER_DEFAULT = 0x400;
constexpr DWORD DATE_SHORTDATE = 1;

// One clock behind both: a million ticks a second, 0 near the start of the process.
BOOL QueryPerformanceFrequency(LARGE_INTEGER* frequency);
BOOL QueryPerformanceCounter(LARGE_INTEGER* counter);
DWORD timeGetTime();

void GetSystemTime(SYSTEMTIME* utc);
BOOL SystemTimeToTzSpecificLocalTime(const void* zone, const SYSTEMTIME* utc, SYSTEMTIME* local);
// Characters written with the terminator; 0 on failure, also for a date that does not exist.
int GetDateFormatA(DWORD locale, DWORD flags, const SYSTEMTIME* time, const char* format, char* buffer, int size);
int GetTimeFormatA(DWORD locale, DWORD flags, const SYSTEMTIME* time, const char* format, char* buffer, int size);

// ---- Modules, versions, components ----

using FARPROC = void*;

// Modules are built in: no file is searched.
HMODULE LoadLibraryA(const char* name);
BOOL FreeLibrary(HMODULE module);
FARPROC GetProcAddress(HMODULE module, const char* name);
HMODULE GetModuleHandleA(const char* name);

namespace plat {
// Adds a module to the table, or replaces the one of that name. Always true, for the static initialisers of
// src/modules.
bool AddModule(const char* name, std::map<std::string, void*> entries);

// A function as an entry of a module.
template <class Function>
FARPROC EntryOf(Function* function) {
    return reinterpret_cast<FARPROC>(function);
}
}  // namespace plat

constexpr DWORD VER_PLATFORM_WIN32_WINDOWS = 1;
constexpr DWORD VER_PLATFORM_WIN32_NT = 2;

struct OSVERSIONINFOA {
    DWORD dwOSVersionInfoSize;
    DWORD dwMajorVersion, dwMinorVersion;
    DWORD dwPlatformId;
};
BOOL GetVersionExA(OSVERSIONINFOA* version);

// "dsound.dll" alone has a version.
DWORD GetFileVersionInfoSizeA(const char* file, DWORD* unused);
BOOL GetFileVersionInfoA(const char* file, DWORD unused, DWORD size, void* data);
BOOL VerQueryValueA(const void* data, const char* path, void** value, UINT* length);

constexpr DWORD CLSCTX_INPROC_SERVER = 1;
constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
HRESULT CoInitialize(void* unused);
void CoUninitialize();
HRESULT CoCreateInstance(const CLSID& component, IUnknown* outer, DWORD context, const IID& iid, void** object);

// Recorded for tests; shown on stderr when PLAT_DEBUG is set.
void OutputDebugStringA(const char* text);

// ---- Processes ----

struct STARTUPINFOA {
    DWORD cb;
};

struct PROCESS_INFORMATION {
    HANDLE hProcess, hThread;  // always null: nobody waits for a started program
    DWORD dwProcessId, dwThreadId;
};

// Without a `program`, the whole command line names it, in quotes or not. Programs get no arguments.
BOOL CreateProcessA(const char* program, char* commandLine, void* processSecurity, void* threadSecurity,
                    BOOL inheritHandles, DWORD flags, void* environment, const char* folder, STARTUPINFOA* startup,
                    PROCESS_INFORMATION* process);

// The program path first; arguments with blanks stand in double quotes. No escapes.
const char* GetCommandLineA();

// Written by the program; src/platform_main calls it.
int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, char* commandLine, int show);
