// Result codes: system errors, and HRESULT with its tests.
#pragma once

#include <windef.h>

// Defines two kinds of result code and the way from one to the other. System errors are small
// unsigned numbers that GetLastError hands out, with 0 for success; an HRESULT is signed, and its
// top bit, the sign, marks failure. hresultOf turns the usual hexadecimal spelling into that
// signed value, SUCCEEDED and FAILED test the sign, and HRESULT_FROM_WIN32 wraps a system error. A
// system error must go through that last step first: tested directly, 5 is positive and would
// count as a success.
inline constexpr DWORD ERROR_SUCCESS = 0;
inline constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
inline constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
inline constexpr DWORD ERROR_ACCESS_DENIED = 5;
inline constexpr DWORD ERROR_INVALID_HANDLE = 6;
inline constexpr DWORD ERROR_NOT_ENOUGH_MEMORY = 8;
inline constexpr DWORD ERROR_INVALID_DATA = 13;
inline constexpr DWORD ERROR_NO_MORE_FILES = 18;
inline constexpr DWORD ERROR_WRITE_FAULT = 29;
inline constexpr DWORD ERROR_READ_FAULT = 30;
inline constexpr DWORD ERROR_SHARING_VIOLATION = 32;
inline constexpr DWORD ERROR_NOT_SUPPORTED = 50;
inline constexpr DWORD ERROR_PRINT_CANCELLED = 63;
inline constexpr DWORD ERROR_FILE_EXISTS = 80;
inline constexpr DWORD ERROR_INVALID_PARAMETER = 87;
inline constexpr DWORD ERROR_BUFFER_OVERFLOW = 111;
inline constexpr DWORD ERROR_DISK_FULL = 112;
inline constexpr DWORD ERROR_INSUFFICIENT_BUFFER = 122;
inline constexpr DWORD ERROR_INVALID_NAME = 123;
inline constexpr DWORD ERROR_INVALID_LEVEL = 124;
inline constexpr DWORD ERROR_MOD_NOT_FOUND = 126;
inline constexpr DWORD ERROR_PROC_NOT_FOUND = 127;
inline constexpr DWORD ERROR_DIR_NOT_EMPTY = 145;
inline constexpr DWORD ERROR_ALREADY_EXISTS = 183;
inline constexpr DWORD ERROR_BAD_EXE_FORMAT = 193;
inline constexpr DWORD ERROR_ENVVAR_NOT_FOUND = 203;
inline constexpr DWORD ERROR_MORE_DATA = 234;
// The same number as STILL_ACTIVE in winbase.h; the call decides which is meant.
inline constexpr DWORD ERROR_NO_MORE_ITEMS = 259;
inline constexpr DWORD ERROR_DIRECTORY = 267;
inline constexpr DWORD ERROR_NOT_OWNER = 288;
inline constexpr DWORD ERROR_TOO_MANY_POSTS = 298;
inline constexpr DWORD ERROR_OPERATION_ABORTED = 995;
inline constexpr DWORD ERROR_NOACCESS = 998;
inline constexpr DWORD ERROR_INVALID_FLAGS = 1004;
inline constexpr DWORD ERROR_KEY_DELETED = 1018;
inline constexpr DWORD ERROR_NO_UNICODE_TRANSLATION = 1113;
inline constexpr DWORD ERROR_DLL_INIT_FAILED = 1114;
inline constexpr DWORD ERROR_CANCELLED = 1223;
inline constexpr DWORD ERROR_NONE_MAPPED = 1332;
inline constexpr DWORD ERROR_INVALID_SID = 1337;
inline constexpr DWORD ERROR_INVALID_WINDOW_HANDLE = 1400;
inline constexpr DWORD ERROR_CANNOT_FIND_WND_CLASS = 1407;
inline constexpr DWORD ERROR_CLASS_ALREADY_EXISTS = 1410;
inline constexpr DWORD ERROR_CLASS_DOES_NOT_EXIST = 1411;
inline constexpr DWORD ERROR_INVALID_INDEX = 1413;
inline constexpr DWORD ERROR_CONTROL_ID_NOT_FOUND = 1421;
inline constexpr DWORD ERROR_TIMEOUT = 1460;
inline constexpr DWORD ERROR_UNKNOWN_PRINTER_DRIVER = 1797;
inline constexpr DWORD ERROR_UNKNOWN_PRINTPROCESSOR = 1798;
inline constexpr DWORD ERROR_INVALID_PRINTER_NAME = 1801;
inline constexpr DWORD ERROR_INVALID_DATATYPE = 1804;
inline constexpr DWORD ERROR_INVALID_ENVIRONMENT = 1805;
inline constexpr DWORD ERROR_RESOURCE_DATA_NOT_FOUND = 1812;
inline constexpr DWORD ERROR_RESOURCE_TYPE_NOT_FOUND = 1813;
inline constexpr DWORD ERROR_RESOURCE_NAME_NOT_FOUND = 1814;
inline constexpr DWORD ERROR_RESOURCE_LANG_NOT_FOUND = 1815;
inline constexpr DWORD ERROR_INVALID_FORM_NAME = 1902;
inline constexpr DWORD ERROR_INVALID_FORM_SIZE = 1903;
inline constexpr DWORD ERROR_INVALID_PRINTER_STATE = 1906;
inline constexpr DWORD ERROR_SPL_NO_STARTDOC = 3003;
inline constexpr DWORD ERROR_PRINTER_HAS_JOBS_QUEUED = 3009;

// Codes such as 0x80004005 don't fit a signed 32-bit number, and the cast keeps their bits: that
// one becomes -2147467259, negative and so a failure.
constexpr HRESULT hresultOf(std::uint32_t code) {
    return static_cast<HRESULT>(code);
}
inline constexpr HRESULT S_OK = 0;
// A success by its sign, though often the answer no. Where the difference matters compare with
// S_OK, as SUCCEEDED accepts both.
inline constexpr HRESULT S_FALSE = 1;
inline constexpr HRESULT E_NOTIMPL = hresultOf(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = hresultOf(0x80004002);
inline constexpr HRESULT E_POINTER = hresultOf(0x80004003);
inline constexpr HRESULT E_FAIL = hresultOf(0x80004005);
// Ends in 0x0E, 14, so it is not what HRESULT_FROM_WIN32 makes of ERROR_NOT_ENOUGH_MEMORY, which
// is 0x80070008. E_INVALIDARG does match its system error: 0x57 is 87, ERROR_INVALID_PARAMETER.
inline constexpr HRESULT E_OUTOFMEMORY = hresultOf(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = hresultOf(0x80070057);
inline constexpr HRESULT OLE_E_ADVF = hresultOf(0x80040001);
inline constexpr HRESULT CLASS_E_NOAGGREGATION = hresultOf(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = hresultOf(0x80040111);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = hresultOf(0x80040154);
inline constexpr HRESULT CO_E_NOTINITIALIZED = hresultOf(0x800401F0);
inline constexpr HRESULT CO_E_DLLNOTFOUND = hresultOf(0x800401F8);
inline constexpr HRESULT RPC_E_CHANGED_MODE = hresultOf(0x80010106);

constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}
constexpr bool FAILED(HRESULT result) {
    return result < 0;
}
// Keeps the low 16 bits and puts them under 0x8007: error 5 becomes 0x80070005. Zero is handled
// apart, since the same step would make it 0x80070000, a failure. Don't pass a value that is
// already an HRESULT; 0x80004005 would turn into 0x80074005 and lose its meaning.
constexpr HRESULT HRESULT_FROM_WIN32(DWORD error) {
    return error == 0 ? S_OK : hresultOf((error & 0xFFFF) | 0x80070000u);
}
