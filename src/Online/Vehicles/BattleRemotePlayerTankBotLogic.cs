using Frontend.Runtime.Impl.GameImpl.Extension;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Sits in the ground vehicles of an online battle that the local player does not drive. It does nothing as long as another game
/// drives the vehicle. If the server hands a bot to this one, an ordinary bot takes the seat.
/// </summary>
public sealed class BattleRemotePlayerTankBotLogic : BotLogic
{
    /// <summary>Of the angle between gun and enemy. Smaller turns of a gun are not told at once.</summary>
    private const float SightDot = 0.985f;

    private readonly TankBotTaskLogic _hostBotLogic = new();
    private bool _isEnableLocalProxy;

    public required AbstractClientBattleVehicleEntity VehicleEntity { get; init; }

    internal override BaseInitSystem? CurrentTarget => _hostBotLogic.CurrentTarget;
    internal override BaseInitSystem? SpottedTarget => _isEnableLocalProxy ? _hostBotLogic.SpottedTarget : FindInSight();
    internal override BotTaskContainer? Tasks => _hostBotLogic.Tasks;

    /// <summary>Who is hit elsewhere, is replaced elsewhere.</summary>
    public override bool IsAutoSubstituteCrew() => _isEnableLocalProxy;

    public override void OnStarted(VehicleInitSystem vehicle)
    {
        base.OnStarted(vehicle);
        _isEnableLocalProxy = false;
        RefreshTurretController();
    }

    public override void OnDestroyed()
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnDestroyed();
        else
            base.OnDestroyed();
        _isEnableLocalProxy = false;
    }

    public override void Think(BotPathFollower driver)
    {
        if (VehicleEntity.IsLocalProxy() != _isEnableLocalProxy)
            SwitchControl();
        if (_isEnableLocalProxy)
            _hostBotLogic.Think(driver);
    }

    public override void OnUpdated()
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnUpdated();
    }

    public override void OnQuarterTicked(float interval)
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnQuarterTicked(interval);
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnAttacked(attacker);
    }

    /// <summary>Only the game that drives the vehicle knows whom its gunners are after. The others see where the gun points.</summary>
    private BaseInitSystem? FindInSight()
    {
        // Nobody sits here in the player's own vehicle.
        if (VehicleEntity is not { Vehicle: { } vehicle } || VehicleEntity.IsLocalPlayer())
            return null;

        Vector3 aim = VehicleEntity.GetTurretTransform().AimDirection!.ToQuelt(), eye = vehicle.GetPlayerPosition();
        BaseInitSystem? nearest = null;
        float viewDistance = vehicle.GetViewDistance();
        foreach (Identity identity in Identity.GlobalTeamList)
        {
            if (identity.baseInitSystem is not { IsAlive: true } enemy || !TeamManager.IsEnemy(vehicle.OwnerTeam, enemy.OwnerTeam))
                continue;

            Vector3 toEnemy = enemy.GetPlayerPosition() - eye;
            if (toEnemy.Length() < viewDistance && Vector3.Dot(Vector3.Normalize(toEnemy), aim) > SightDot && vehicle.CheckVisibilityToVehicle(enemy))
                (nearest, viewDistance) = (enemy, toEnemy.Length());
        }

        return nearest;
    }

    /// <summary>Each brings what it points the turrets at, and only one of them may do so.</summary>
    private void SwitchControl()
    {
        if (_isEnableLocalProxy)
        {
            _hostBotLogic.OnDestroyed();
            base.OnStarted(Vehicle);
        }
        else
        {
            base.OnDestroyed();
            _hostBotLogic.OnStarted(Vehicle);
        }

        _isEnableLocalProxy = !_isEnableLocalProxy;
        RefreshTurretController();
    }

    /// <summary>Where another game aims, what slows the turret down is in the aim already.</summary>
    private void RefreshTurretController()
    {
        foreach (TurretController turret in Vehicle.vehicleComponents.turretControllerList)
            turret.IsIgnoreBuffCoff = !_isEnableLocalProxy;
    }
}
