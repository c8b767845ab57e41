namespace Vantrel.Core;

/// <summary>Passes the world's quarter of a second on to code outside the entity world.</summary>
public sealed class QuarterTickManager : IManager<QuarterTickManager>
{
    private GameWorld? _world;

    /// <summary>Raised four times a second of game time, with 0.25.</summary>
    public StableEvent<float> OnTickEvent { get; } = new();

    protected override void OnFirstFrame()
    {
        _world = GameWorldRunner.World;
        if (_world is null)
            GameLog.Error(LogModule.System, "QuarterTickManager started without a GameWorld; legacy quarter tick is dead.");
        else
            _world.QuarterWindowElapsed += OnTickEvent.Invoke;
    }

    protected override void OnRemoved()
    {
        if (_world is not null)
            _world.QuarterWindowElapsed -= OnTickEvent.Invoke;
        base.OnRemoved();
    }
}
