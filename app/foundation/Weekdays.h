#pragma once

// Weekday masks of schedules: Monday (1) is bit 0, Sunday (7) bit 6. Day 0 stands for no day.

void setWeekdayBit(unsigned short* mask, int day);
void clearWeekdayBit(unsigned short* mask, int day);
bool hasWeekdayBit(const unsigned short* mask, int day);
