using Frontend.Runtime.Impl.GameImpl.Extension;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Controls ground vehicles and ships of an online battle that the local player does not drive. Leaves them alone while another client has
/// control. If the server assigns a bot to this client, an ordinary bot takes over.
/// </summary>
public sealed class BattleRemotePlayerTankBotLogic : BotLogic
{
    /// <summary>
    /// Maximum angle between the gun and its presumed target, as a cosine. The received aim may be a little old, since small turns of a gun are
    /// not transmitted at once.
    /// </summary>
    private const float SightDot = 0.985f;

    private readonly TankBotTaskLogic _hostBotLogic = new();
    private bool _isEnableLocalProxy;

    public required AbstractClientBattleVehicleEntity VehicleEntity { get; init; }

    internal override BaseInitSystem? CurrentTarget => _hostBotLogic.CurrentTarget;
    internal override BaseInitSystem? SpottedTarget => _isEnableLocalProxy ? _hostBotLogic.SpottedTarget : FindInSight();
    internal override BotTaskContainer? Tasks => _hostBotLogic.Tasks;

    /// <summary>Whether this client replaces lost crew members: only the client that controls the vehicle does.</summary>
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

    /// <summary>Guesses the target from the gun's direction: only the client that controls the vehicle knows the real one.</summary>
    private BaseInitSystem? FindInSight()
    {
        // Return none for the player's own vehicle: he aims it himself.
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

    /// <summary>Switches between this logic and the ordinary bot. Each has its own target for the turrets, so only one may be active.</summary>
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

    /// <summary>
    /// Lets turrets ignore effects that slow them down while another client aims: the received aim already includes these effects.
    /// </summary>
    private void RefreshTurretController()
    {
        foreach (TurretController turret in Vehicle.vehicleComponents.turretControllerList)
            turret.IsIgnoreBuffCoff = !_isEnableLocalProxy;
    }
}
