namespace Vantrel.Core;

/// <summary>The person at this machine as an onlooker: each of the player's units is a free camera.</summary>
[LuaApi]
public sealed class OfflineReplayPlayer : AbstractBattlePlayer
{
    public override bool IsOnlooker => true;

    public override bool IsLocalPlayer() => true;
    public override TeamManager.Team GetTeam() => TeamManager.Team.none;

    /// <param name="onPreBind">Called before the camera is put together.</param>
    public FreeCameraInitSystem CreateReplayCamera(Vector3 position, Quaternion rotation, Action<FreeCameraInitSystem>? onPreBind) =>
        (FreeCameraInitSystem)CreateVehicle(null, position, rotation, unit => onPreBind?.Invoke((FreeCameraInitSystem)unit))!;

    protected override BaseInitSystem GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind) =>
        CreateVehicleUtility.CreateFreeCamera(position, rotation, onPreBind);
}
