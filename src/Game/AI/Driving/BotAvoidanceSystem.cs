namespace Vantrel.Core;

/// <summary>Finds for every bot driver the unit that is in its way.</summary>
public sealed class BotAvoidanceSystem : IManager<BotAvoidanceSystem>
{
    /// <summary>In seconds of game time.</summary>
    private const float ScanInterval = 0.1f;

    /// <summary>In metres.</summary>
    private const float DetectionRange = 20;

    /// <summary>The cosine of 60 degrees: what is farther off to a side is not in the way.</summary>
    private const float DetectionAngleCos = 0.5f;

    private readonly List<BotAvoidance> _bots = [];
    private readonly List<Obstacle> _units = [];
    private float _sinceScan;

    public void Register(BotAvoidance bot) => _bots.Add(bot);
    public void Unregister(BotAvoidance bot) => _bots.Remove(bot);

    protected override void OnFrame(float dt)
    {
        _sinceScan += dt;
        if (_sinceScan < ScanInterval || _bots.Count == 0)
            return;

        _sinceScan = 0;
        _units.Clear();
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            // Bots do not wait for soldiers other than the local player.
            if (player.IsAlive && (player.Vehicle is not FPS.ArmyInitSystem || player.Vehicle.IsLocalPlayer()))
                _units.Add(new Obstacle(player.Vehicle!));
        }

        foreach (BotAvoidance bot in _bots)
            Scan(bot);
        _units.Clear();
    }

    private void Scan(BotAvoidance bot)
    {
        var own = new Obstacle(bot.Owner);
        Obstacle nearest = default;
        float distance = DetectionRange + bot.LookFurther;
        foreach (Obstacle unit in _units)
        {
            float away = Vector3.Distance(own.Position, unit.Position) - own.Overhang - unit.Overhang;
            if (unit.Unit != bot.Owner && away < distance && own.Faces(unit.Position))
                (nearest, distance) = (unit, away);
        }

        // Indices are unique, so of two bots that face each other, at most one waits for the other.
        bool isMutual = nearest.Unit is not null && nearest.Faces(own.Position);
        bot.Set(nearest.Unit, isMutual, hasToWait: nearest.Unit is not null && !(isMutual && bot.Owner.GetIndex() > nearest.Unit.GetIndex()));
    }

    private readonly struct Obstacle(BaseInitSystem unit)
    {
        private readonly Vector3 _forward = Vector3.Transform(Vector3.UnitZ, unit.GetRotation());

        public BaseInitSystem? Unit { get; } = unit;
        public Vector3 Position { get; } = unit.GetPosition();
        public float Overhang { get; } = BotAvoidance.OverhangOf(unit);

        public bool Faces(Vector3 position) => Vector3.Dot(_forward, position - Position) >= DetectionAngleCos * Vector3.Distance(position, Position);
    }
}
