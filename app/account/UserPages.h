#pragma once

// The ways to the pages about the account's users, in the main pane. Main thread only.

void openUserList();
/// One user's page: administrators have another one for themselves, and others no page but their own.
void openUserPage(int userId);
void openPasswordPage(int userId);
/// The devices that the user has signed in on.
void openDevicesPage(int userId);
