namespace Vantrel.Core;

/// <summary>Units that belong to no participant of the battle. Each stands ready at its OnVehicleLoaded.</summary>
[LuaApi]
public static class SpawnVehicleAPI
{
    /// <summary>Lets the player fly around and watch, beginning here.</summary>
    public static FreeCameraInitSystem CreateFreeCamera(Vector3 position, Quaternion rotation) => CreateVehicleUtility.CreateFreeCamera(position, rotation);

    /// <summary>A unit that a bot drives. Kinds that cannot be driven give none.</summary>
    /// <param name="vehicleInfo">What to make.</param>
    /// <param name="position">Where, in the world.</param>
    /// <param name="rotation">Which way it looks.</param>
    /// <param name="botTeam">The bot's side.</param>
    /// <param name="isKeepWreckage">Its wreck may stay.</param>
    /// <param name="isIdle">A target to practise on: it does nothing.</param>
    /// <param name="onPreBind">Called with the unit before it is put together.</param>
    public static BaseInitSystem? CreateLocalBot(VehicleInfo vehicleInfo, Vector3 position, Quaternion rotation, TeamManager.Team botTeam,
        bool isKeepWreckage = false, bool isIdle = false, Action<BaseInitSystem>? onPreBind = null) =>
        CreateVehicleUtility.CreateLocalBot(vehicleInfo, position, rotation, botTeam, isKeepWreckage, isIdle, onPreBind);

    /// <summary>A unit for the player. Kinds that cannot be driven give none.</summary>
    /// <param name="vehicleInfo">What to make.</param>
    /// <param name="position">Where, in the world.</param>
    /// <param name="rotation">Which way it looks.</param>
    /// <param name="onPreBind">Called with the unit before it is put together.</param>
    public static BaseInitSystem? CreatePlayer(VehicleInfo vehicleInfo, Vector3 position, Quaternion rotation, Action<BaseInitSystem>? onPreBind = null) =>
        CreateVehicleUtility.CreatePlayer(vehicleInfo, position, rotation, onPreBind);
}
