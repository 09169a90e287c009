// Numbers of the sample resources.
#pragma once

enum SignDialog { IDD_SIGN = 101, IDD_SIGN_RTL = 104, IDC_NAME = 1001, IDC_LIST, IDC_LEFT };
inline constexpr int IDS_HELLO = 1026;
