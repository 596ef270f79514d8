#pragma once

// Ids of the texts with which a call is taken or refused.

inline constexpr int ANSWER_TEXT = 600;
inline constexpr int DECLINE_TEXT = 601;
