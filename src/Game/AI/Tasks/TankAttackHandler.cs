namespace Vantrel.Core;

/// <summary>Moves the vehicle while its turret fights: to the enemy's flank, or from one firing position to the next.</summary>
public sealed class TankAttackHandler : AbstractTankTaskHandler, IBotTargetProvider
{
    /// <summary>
    /// Enemies within this distance, in metres, come before all tasks but orders to attack, defend or move; farther ones only before patrols
    /// and zones.
    /// </summary>
    private const float NearEnemy = 150;

    /// <summary>How long a bot waits for a far enemy to show itself, in seconds.</summary>
    private const float MaxWaitTime = 8;

    /// <summary>A vehicle that has moved less than this counts as standing, in metres.</summary>
    private const float MinMove = 8;

    /// <summary>Seconds that a bot drives on after a fight before it stops for a far enemy again, or it would turn to and fro on the spot.</summary>
    private const float MinMarchTime = 15;

    /// <summary>Chance that a bot lays smoke when it notices an attacker, and the delay in seconds.</summary>
    private const float SmokeChance = 0.1f, QuickestSmoke = 3, MaxSmokeDelay = 5;

    /// <summary>Bots lay no smoke while there are more clouds than this on the map.</summary>
    private const int MaxSmokeAreas = 2;

    private AttackContext? _context;
    private TacticalIntent? _intent;
    private Vector3? _intentBeganAt;
    private float _marchUntil;

    private BotTurretLayer? TurretLayer => botTask?.Owner?.TurretLayer;

    public override Type GetHandlerTaskType() => typeof(AttackBotTask);

    public override float GetTaskWeight()
    {
        // With a broken gun, the bot had better take a zone until the gun is repaired.
        if (TurretLayer is not { } gunners || !gunners.HasTarget() || gunners.IsFightingAircraft || Tank.vehicleComponents.mainTankFire?.IsWeaponDamaged == true)
            return 0;
        if (Vector3.Distance(Tank.GetPosition(), gunners.GetTarget()!.GetPosition()) < NearEnemy)
            return 1.5f;

        // With a range this short, as of a flamethrower, the bot would only drive after every far enemy that it glimpses.
        if (BotTurretLayer.ReachOf(Tank.vehicleComponents.mainTankFire) < NearEnemy)
            return 0;
        return gunners.SecondsWithoutShot < MaxWaitTime && GameTime.Now >= _marchUntil ? 0.75f : 0;
    }

    public override void Enter()
    {
        base.Enter();
        _context = new AttackContext { Vehicle = Tank, PathFollower = PathFollower, Target = TurretLayer!.GetTarget()! };
        ChooseIntent();
    }

    public override void Update(float deltaTime)
    {
        if (TurretLayer is not { } gunners || !gunners.HasTarget())
            return;

        _context!.Target = gunners.GetTarget()!;
        _intent!.Tick(deltaTime);
        if (_intent.IsOver)
            ChooseIntent();
    }

    public override void Exit()
    {
        _intent = null;
        _marchUntil = GameTime.Now + MinMarchTime;
        PathFollower.isStopped = false;
        PathFollower.stuckDetectionEnabled = true;
        PathFollower.intent = MovementIntent.Default;
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (GameDataManager.IsLogicHostPlayer && GameDataManager.BotSmoke && Rand.Game.Chance(SmokeChance))
            LaySmokeAsync(Tank).Forget("A bot's smoke");
    }

    public BaseInitSystem? GetCurrentTarget() => TurretLayer?.GetTarget();

    public override string GetDebugLabel() => _intent is null
        ? "Attack [None]"
        : $"Attack [{_intent.GetType().Name.Replace("Intent", "")}/{_intent.Phase}] → {_context!.Target.PlayerName} ({_context.DistToTarget:F0}m {(_context.HasLineOfSight ? "LOS" : "NoLOS")})";

    public override void OnRecycled()
    {
        base.OnRecycled();
        _context = null;
        _intent = null;
        _intentBeganAt = null;
        _marchUntil = 0;
    }

    private static async Task LaySmokeAsync(VehicleInitSystem tank)
    {
        await Frame.Delay(Rand.Game.Range(QuickestSmoke, MaxSmokeDelay), tank.Object.Token);

        // The player may have taken the tank over during the delay. The bot must not use up the player's smoke.
        if (tank is { IsAlive: true, basePawn.IsPlayerControlled: false } && SmokeAreaManager.Instance.SmokeAreaComponents.Count <= MaxSmokeAreas)
            tank.vehicleComponents.baseVehiclePawn?.CreateSmoke();
    }

    private void ChooseIntent()
    {
        // If the vehicle has hardly moved since it last chose an intent, it snipes if it can, to change its position. Close to the enemy,
        // a flanker would stop at once, again and again.
        bool hasStood = _intentBeganAt is { } before && Vector3.Distance(Tank.GetPosition(), before) < MinMove;
        _intentBeganAt = Tank.GetPosition();
        _intent = _context!.DistToTarget > _context.Reach || !hasStood && IsFlankingBetter() ? new FlankIntent(_context) : new SnipeIntent(_context);
        _intent.Begin();
    }

    /// <summary>
    /// Whether to flank the enemy instead of sniping. Tank destroyers mostly snipe, light tanks mostly flank. The distance counts
    /// as well, and luck.
    /// </summary>
    private bool IsFlankingBetter()
    {
        (float flank, float snipe) = Tank.CurPlayerStateParam.botVehicleType switch
        {
            VehicleType.LT or VehicleType.Wheels => (80f, 20f),
            VehicleType.MT => (60, 40),
            VehicleType.HT or VehicleType.MBT => (70, 30),
            VehicleType.TD or VehicleType.SPG => (20, 80),
            _ => (50, 50)
        };
        if (_context!.DistToTarget < 80)
            (flank, snipe) = (flank + 30, snipe - 20);
        else if (_context.DistToTarget > 200)
            (flank, snipe) = (flank - 30, snipe + 30);

        return Rand.Game.Value() * (MathF.Max(flank, 0) + MathF.Max(snipe, 0)) < MathF.Max(flank, 0);
    }
}
