namespace Vantrel.Core;

/// <summary>Makes units, but adds no participant to the battle. Each unit is ready when its OnVehicleLoaded is raised.</summary>
[LuaApi]
public static class SpawnVehicleAPI
{
    /// <summary>Makes a free camera at this place, with which the player can fly around and watch.</summary>
    public static FreeCameraInitSystem CreateFreeCamera(Vector3 position, Quaternion rotation) => CreateVehicleUtility.CreateFreeCamera(position, rotation);

    /// <summary>Makes a unit that a bot drives; null if the vehicle is of a kind that cannot be driven.</summary>
    /// <param name="vehicleInfo">The vehicle to make.</param>
    /// <param name="position">Position in the world.</param>
    /// <param name="rotation">Which way it looks.</param>
    /// <param name="botTeam">The bot's side.</param>
    /// <param name="isKeepWreckage">Whether the wreck may stay.</param>
    /// <param name="isIdle">Whether the bot is a practice target: it never fights, and only aircraft move.</param>
    /// <param name="onPreBind">Called with the unit before it is put together.</param>
    public static BaseInitSystem? CreateLocalBot(VehicleInfo vehicleInfo, Vector3 position, Quaternion rotation, TeamManager.Team botTeam,
        bool isKeepWreckage = false, bool isIdle = false, Action<BaseInitSystem>? onPreBind = null) =>
        CreateVehicleUtility.CreateLocalBot(vehicleInfo, position, rotation, botTeam, isKeepWreckage, isIdle, onPreBind);

    /// <summary>Makes a unit for the player; null if the vehicle is of a kind that cannot be driven.</summary>
    /// <param name="vehicleInfo">The vehicle to make.</param>
    /// <param name="position">Position in the world.</param>
    /// <param name="rotation">Which way it looks.</param>
    /// <param name="onPreBind">Called with the unit before it is put together.</param>
    public static BaseInitSystem? CreatePlayer(VehicleInfo vehicleInfo, Vector3 position, Quaternion rotation, Action<BaseInitSystem>? onPreBind = null) =>
        CreateVehicleUtility.CreatePlayer(vehicleInfo, position, rotation, onPreBind);
}
