namespace Vantrel.Core;

/// <summary>Forwards the world's quarter-second ticks to code outside the entity world.</summary>
public sealed class QuarterTickManager : IManager<QuarterTickManager>
{
    private GameWorld? _world;

    /// <summary>Raised when a quarter of a second of game time has passed, with the interval of 0.25 seconds.</summary>
    public StableEvent<float> OnTickEvent { get; } = new();

    /// <summary>Like <see cref="OnTickEvent"/>, but in real time: for screens, the network and memory, which also run during a pause.</summary>
    public StableEvent<float> OnRealTickEvent { get; } = new();

    protected override void OnFirstFrame()
    {
        _world = GameWorldRunner.World;
        if (_world is null)
        {
            GameLog.Error(LogModule.System, "QuarterTickManager started without a GameWorld; legacy quarter tick is dead.");
            return;
        }

        _world.QuarterWindowElapsed += OnTickEvent.Invoke;
        _world.RealQuarterWindowElapsed += OnRealTickEvent.Invoke;
    }

    protected override void OnRemoved()
    {
        if (_world is not null)
        {
            _world.QuarterWindowElapsed -= OnTickEvent.Invoke;
            _world.RealQuarterWindowElapsed -= OnRealTickEvent.Invoke;
        }

        base.OnRemoved();
    }
}
