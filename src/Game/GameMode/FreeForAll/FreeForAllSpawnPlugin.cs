namespace Vantrel.Core.GameMode;

/// <summary>Spawns each player as far from all others as possible. On a small map, players wait while all start points are occupied.</summary>
public sealed class FreeForAllSpawnPlugin(FreeForAllGameMode mode) : GameModePlugin
{
    private readonly List<(VehicleInfo Vehicle, AbstractBattlePlayer Player, float Since)> _waiting = [];

    /// <summary>Requests a spawn. Does nothing if the map has no start points for the vehicle.</summary>
    public void RequestSpawn(VehicleInfo vehicle, AbstractBattlePlayer player)
    {
        if (mode.GetSpawnPoints(vehicle.GetPreferSpawnPointType()).Length > 0 && !TrySpawn(vehicle, player, waited: 0))
            _waiting.Add((vehicle, player, GameTime.Now));
    }

    public override void Update(float deltaTime)
    {
        if (GameModeManager.Instance.IsBattleResulted)
            _waiting.Clear();
        _waiting.RemoveAll(one => TrySpawn(one.Vehicle, one.Player, GameTime.Now - one.Since));
        if (_waiting.Exists(static one => one.Player.IsLocalPlayer()))
            InformationUtil.SendWaitingForStart(hasStarts: true);
    }

    protected override void OnStart() { }

    protected override void OnStop() => _waiting.Clear();

    private bool TrySpawn(VehicleInfo vehicle, AbstractBattlePlayer player, float waited)
    {
        // Positions of the players' present units, including wrecks and units that are still being assembled.
        Vector3[] taken = [.. GameModeManager.Instance.GetBattlePlayerList().Select(static other => other.Vehicle).OfType<BaseInitSystem>()
            .Where(static unit => !unit.IsGone).Select(static unit => unit.GetPositionOrSpawnPoint())];
        (Transform transform, float room) = mode.GetSpawnPoints(vehicle.GetPreferSpawnPointType())
            .Select(start => (start, taken.Select(other => Vector3.Distance(SpawnPosition.For(vehicle, start.Position), other)).DefaultIfEmpty(float.MaxValue).Min()))
            .MaxBy(static start => start.Item2);
        if (room < SpawnRules.RoomFor(BotVehiclePicker.IsBoat(vehicle), waited))
            return false;

        player.CreateVehicle(vehicle, SpawnPosition.For(vehicle, transform.Position), transform.Rotation);
        return true;
    }
}
