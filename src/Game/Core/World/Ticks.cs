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

    /// <summary>Read when the component joins a tick; see <see cref="ComponentOrder"/>.</summary>
    int UpdateOrder { get; }
}

/// <summary>Runs every frame.</summary>
public interface IUpdatable : ITickEnabled
{
    void Update(float dt);
}

/// <summary>Runs every physics step.</summary>
public interface IFixedUpdatable : ITickEnabled
{
    void FixedUpdate(float step);
}

/// <summary>Runs after the frame's updates.</summary>
public interface ILateUpdatable : ITickEnabled
{
    void LateUpdate(float dt);
}

/// <summary>
/// Runs four times a second of game time, spread over the frames: for everything that need not happen at once. An
/// <see cref="IUnscaledTick"/> uses real time instead.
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
