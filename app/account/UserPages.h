#pragma once

class BaseLayout;

// The ways to the pages about the account's users, in the main pane. Main thread only.

void openUserList();
/// One user's page: administrators have another one for themselves, and others no page but their own.
void openUserPage(int userId);
void openPasswordPage(int userId, BaseLayout* userPage = nullptr);
/// The devices that the user has signed in on.
void openDevicesPage(int userId, BaseLayout* userPage = nullptr);
/// From these two. The page that opened them comes back as it was left; without one the user's is made anew.
void returnToUserPage(int userId, BaseLayout* userPage);
