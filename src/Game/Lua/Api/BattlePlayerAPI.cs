namespace Vantrel.Core;

/// <summary>Makes participants of a battle. ModeAPI.AddBattlePlayer adds them to it; their CreateVehicle begins each of their lives.</summary>
[LuaApi]
public static class BattlePlayerAPI
{
    /// <summary>
    /// Makes a free camera, which is removed together with the player of this uid. It is ready when its OnVehicleLoaded is raised.
    /// </summary>
    /// <param name="uid">Unique in the battle.</param>
    /// <param name="position">Where the camera starts.</param>
    /// <param name="rotation">Which way it looks.</param>
    /// <param name="onPreBind">Called before the camera is put together.</param>
    public static FreeCameraInitSystem CreateFreeCameraPlayer(int uid, Vector3 position, Quaternion rotation, Action<FreeCameraInitSystem>? onPreBind) =>
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(uid, position, rotation, onPreBind);

    /// <summary>The person at this machine.</summary>
    /// <param name="uid">Unique in the battle.</param>
    /// <param name="info">Whatever the mode wants to keep with the player.</param>
    public static OfflineMainBattlePlayer CreateOfflineMainPlayer(int uid = BattlePlayerManager.MainPlayerUid, object? info = null) =>
        BattlePlayerManager.Instance.CreateOfflineMainPlayer(uid, info);

    /// <summary>Makes a bot. Set its BotTeam before its first life.</summary>
    /// <param name="uid">Unique in the battle.</param>
    /// <param name="nickName">What it is called.</param>
    /// <param name="info">Whatever the mode wants to keep with the player.</param>
    public static OfflineBotBattlePlayer CreateOfflineBotPlayer(int uid, string nickName, object? info = null) =>
        BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, nickName, info);

    /// <summary>Makes a participant whose units a script makes. Set its BotTeam before its first life.</summary>
    /// <param name="uid">Unique in the battle.</param>
    /// <param name="nickName">What it is called.</param>
    /// <param name="luaClass">A table with IsLocalPlayer(self), and GetNewVehicle(self, position, rotation, onPreBind), which gives the unit.</param>
    public static LuaCustomBattlePlayer CreateLuaCustomPlayer(int uid, string nickName, LuaTable luaClass)
    {
        LuaCustomBattlePlayer player = BattlePlayerManager.Instance.Get<LuaCustomBattlePlayer>();
        player.Init(uid, nickName, null);
        player.LuaClass = luaClass;
        return player;
    }

    /// <summary>A random name for a bot. No other participant has it, unless all names are taken.</summary>
    public static string GetRandomBotName() => BattlePlayerManager.GetRandomBotName();
}
