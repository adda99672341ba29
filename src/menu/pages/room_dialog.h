// Joins the rooms of saved adventures. Also asks the player about these rooms, and shows problems with rooms and saves.
#pragma once
#include "core/types.h"

// Joins the slot's room, or asks whether to play without one, and then calls `start`. isNew: a new adventure begins in the slot. Calls `back` when the player
// goes back.
void RoomDialog_Open(u32 slot, void (*start)(bool isNew), void (*back)());
void ApSession_ConnectFromMenu(u32 slot);  // opens over another page; joins the slot's room without starting an adventure

// In a pause the player is asked about the adventure's room if the room has another seed, can't be played, or isn't joined.
bool RoomDialog_HasQuestion();  // true once when the room has changed; while the room isn't joined, true until the player chooses to play without it
void RoomDialog_Ask(void (*whenLeft)());

bool RoomDialog_HasNews();  // true: the last save or deletion failed, or leaves a question for the player; call RoomDialog_OpenNews
void RoomDialog_OpenNews(void (*whenLeft)());
