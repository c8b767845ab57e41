namespace Vantrel.Core;

/// <summary>Execution order of components within a tick; lower runs first.</summary>
public static class ComponentOrder
{
    public const int Input = -300;
    public const int Physics = -200;
    public const int Controller = -100;
    public const int Logic = 0;
    public const int Module = 100;
    public const int Visual = 200;
    public const int Camera = 250;
    public const int UI = 300;
}

public interface ITickEnabled
{
    bool Enabled { get; }

    /// <summary>Position in the <see cref="ComponentOrder"/>. Later changes have no effect until the component is registered again.</summary>
    int UpdateOrder { get; }
}

/// <summary>A component that is updated every frame.</summary>
public interface IUpdatable : ITickEnabled
{
    void Update(float dt);
}

/// <summary>A component that is updated every physics step.</summary>
public interface IFixedUpdatable : ITickEnabled
{
    void FixedUpdate(float step);
}

/// <summary>A component that is updated after all <see cref="IUpdatable"/>s of the frame.</summary>
public interface ILateUpdatable : ITickEnabled
{
    void LateUpdate(float dt);
}

/// <summary>
/// A component that is updated four times a second of game time, for everything that need not happen at once. Components take turns, so that
/// the work is spread over the frames. An <see cref="IUnscaledTick"/> uses real time instead.
/// </summary>
public interface IQuarterTickable : ITickEnabled
{
    void QuarterTick(float interval);
}

/// <summary>
/// For components whose quarter ticks follow real time: screens, and visuals that the player may change during a pause. For times of the
/// battle they must use <see cref="GameTime.Now"/>.
/// </summary>
public interface IUnscaledTick;
