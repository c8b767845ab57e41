namespace Vantrel.Core;

/// <summary>The ordinary bot: it patrols, captures ground or fights, whichever is most urgent.</summary>
/// <param name="customTasks">Gives it other things to do instead. Such a bot has no gunners.</param>
[LuaApi]
public sealed class TankBotTaskLogic(Action<BotTaskContainer>? customTasks = null) : BotLogic
{
    /// <summary>
    /// Bots do not drive anywhere for new shells. This many seconds after its last shell a crew gets new ones, or the last two tanks of a battle
    /// could stand before each other for ever.
    /// </summary>
    private const float RestockTime = 45;

    private BotTaskContainer? _container;
    private float _secondsWithoutShells;

    internal override BaseInitSystem? CurrentTarget => _container?.GetCurrentTarget();
    internal override BaseInitSystem? SpottedTarget => _container?.TurretLayer?.GetTarget();
    internal override BotTaskContainer? Tasks => _container;

    /// <summary>The bot's tasks. Modes can add tasks once the vehicle is ready.</summary>
    public BotTaskContainer? GetContainer() => _container;

    public override void OnStarted(VehicleInitSystem vehicle)
    {
        base.OnStarted(vehicle);
        _container = RecycleClassManager.Get<BotTaskContainer>();
        _container.Vehicle = vehicle;
        if (customTasks is not null)
        {
            customTasks(_container);
            AimAhead();
            return;
        }

        _container.AddHandler<TankPatrolHandler>();
        _container.AddHandler<TankAttackHandler>();
        _container.AddHandler<TankCaptureZoneHandler>();
        _container.AddHandler<TankCommanderHandler>();
        _container.AddTask<PatrolBotTask>();
        _container.AddTask<AttackBotTask>();
        _container.AddTask<CommanderTask>();
        _container.InitTurretLayer();
    }

    public override void OnDestroyed()
    {
        base.OnDestroyed();
        RecycleClassManager.Return(_container);
        _container = null;
    }

    public override void Think(BotPathFollower driver)
    {
        if (driver is { isStopped: true, intent.facingTarget: null } && hullFacing is { } facing)
            driver.hullFacing = facing;
        Drive(driver.drivingCommand);
    }

    public override void OnUpdated() => _container?.FireTick();
    public override void OnAttacked(BaseInitSystem attacker) => _container?.OnAttacked(attacker);

    public override void OnQuarterTicked(float interval)
    {
        _container?.Tick(interval);
        if (customTasks is not null)
            return;

        bool isOut = Vehicle.vehicleComponents.mainTankFire is { } gun && gun.IsBulletOut(gun.currentBulletId);
        _secondsWithoutShells = isOut ? _secondsWithoutShells + interval : 0;
        if (_secondsWithoutShells < RestockTime)
            return;

        _secondsWithoutShells = 0;
        Vehicle.vehicleComponents.battleVehiclePawn!.SupplyAmmunition(SupplyState.Complete, 0);
    }
}
