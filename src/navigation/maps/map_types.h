#pragma once

// What the client does on which maps: a list of map types (the column "type" of t_map) for each thing. Add a new
// kind of dungeon or battle to each list that applies to it. Add a dungeon also to the scripts' list
// `ConfigData.MapConfig.DungeonType`, or auto-fight treats it as an ordinary map. Scripts may compare the type,
// too: Lua/Dungeon.lua starts the countdown of type 31.
namespace map_types {

template <int... Types>
constexpr bool Among(int type) {
    return ((type == Types) || ...);
}

inline constexpr auto& IsCrossServer = Among<16, 26, 27, 28, 29, 33, 34, 35, 36, 37, 38, 40, 50>;
inline constexpr auto& IsGuildWar = Among<25>;
inline constexpr auto& HoldsMonstersBack = Among<31>;      // until the countdown is over
inline constexpr auto& ShowsShields = Among<22>;           // on monsters that are hit
inline constexpr auto& ReservesQuestPlants = Among<1, 2>;  // for players whose quest asks for them

// Auto-fight
inline constexpr auto& LetsPlayersIdle = Among<25, 37, 52, 60>;  // in other dungeons, it starts after a while
inline constexpr auto& FightsInSightOnly = Among<25, 37, 52, 57, 60>;

// Dungeons with cutscenes of their own. A new kind also needs a line in `PlotAniMgr::GetDungeonID`.
inline constexpr auto& IsBossDungeon = Among<20>;
inline constexpr auto& IsResourceDungeon = Among<32>;
inline constexpr auto& IsQuestDungeon = Among<41>;

// What follows the player's death. On all other maps, the scripts offer a revival.
inline constexpr auto& IgnoresDeath = Among<43, 56>;
inline constexpr auto& IsLostByDeath = Among<20>;
inline constexpr auto& RevivesAfterCountdown = Among<12, 14, 32, 45>;
inline constexpr auto& ShowsCountdownOnly = Among<49>;  // doesn't ask the server for a revival

}  // namespace map_types
