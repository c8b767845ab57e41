namespace Vantrel.Core;

/// <summary>Owns the entity world and drives its ticks from the engine's frames.</summary>
public sealed class GameWorldRunner : IManager<GameWorldRunner>
{
    /// <summary>The current entity world. Null before the runner is created, and after it is removed.</summary>
    public static GameWorld? World { get; private set; }

    protected override void OnCreated()
    {
        base.OnCreated();
        World = new GameWorld();
    }

    protected override void OnFrame(float dt) => World!.Tick(dt);
    protected override void OnPhysicsStep(float step) => World!.FixedTick(step);
    protected override void OnLateFrame(float dt) => World!.LateTick(dt);

    protected override void OnRemoved()
    {
        World?.Shutdown();
        World = null;
        base.OnRemoved();
    }
}
