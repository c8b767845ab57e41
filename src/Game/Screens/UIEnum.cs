namespace Vantrel.Core;

/// <summary>
/// Screens for UIAPI.ShowUI, except MOD_HUB_UI, GAME_SETTING_UI, PRIVACY_UI and REPLAY_MODE_UI, which it cannot open. Scripts may use the
/// numbers, so these never change.
/// </summary>
[LuaApi]
public enum UIEnum
{
    TANK_UI = 0,
    VEHICLE_BASE_UI = 1,
    BANPICK_UI = 2,
    GARAGE_CONFIG_UI = 3,
    MOD_HUB_UI = 4,
    GAME_MAIN_UI = 5,
    DISCORD_UI = 6,
    GAME_SETTING_UI = 7,
    BATTLE_REWARD_UI = 8,
    PRIVACY_UI = 9,
    REPLAY_MODE_UI = 10,
    CHARACTER_SHOW_CASE_UI = 12,
    FLIGHT_UI = 13,
    ARMY_UI = 14,
    HUD_CUSTOMIZE_UI = 15
}
