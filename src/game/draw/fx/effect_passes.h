// Decides in which players' views some objects appear, and draws small things such as spiders' webs and tyre marks.
#pragma once

struct CameraView;
struct GameState;
struct Thread;

void Effects_FramePasses(GameState& game);
void Effects_FramePassesIfEnabled(GameState& game);

void Burst_SyncViews(Thread* first);
void Blowup_SyncViews(Thread* first);
void Follower_SyncViews(Thread* first);
void Instance_CopyViewState(Thread* first);  // shows both instances of a turbo flame in the same views
void Kart_HideFromOtherViews();              // hides an invisible player's kart from the other players
void Kart_BlinkWhenProtected();
void WarpPad_SetNumberModels();

void SpiderWeb_Draw(Thread* first, const CameraView* views);
struct LVec3;
void Web_DrawLine(const CameraView& view, const LVec3& from, const LVec3& to);
