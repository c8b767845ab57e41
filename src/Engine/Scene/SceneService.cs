namespace Vantrel.Engine;

/// <summary>
/// A part of the engine or the game that lives until its scene host ends, and can act in each frame: physics, rendering, sound.
/// <see cref="SceneHost.Service{T}"/> returns it, and creates it if the host has none yet.
/// </summary>
public abstract class SceneService : IDisposable
{
    public SceneHost Host { get; internal set; } = null!;

    /// <summary>Services run by this number, lowest first, then by name of their class.</summary>
    public virtual int Order => 0;

    /// <summary>Called once, when <see cref="Host"/> is known.</summary>
    protected internal virtual void OnStart() { }

    /// <summary>Called at the start of a frame, before anything else; events from outside come in here.</summary>
    protected internal virtual void OnEvents() { }

    /// <summary>Called before the step hooks of the components.</summary>
    protected internal virtual void OnStepBegin(float step) { }

    /// <summary>Called after the step hooks, for the simulation itself.</summary>
    protected internal virtual void OnStep(float step) { }

    /// <summary>
    /// Called after all steps of the frame. <paramref name="stepFraction"/> tells how far the frame lies into the next step, 0 to 1.
    /// </summary>
    protected internal virtual void OnFrameBegin(float stepFraction) { }

    /// <summary>Called after the frame hooks and waits, before the late hooks, for animation.</summary>
    protected internal virtual void OnAnimate(float dt) { }

    /// <summary>Called after the late hooks, for pictures and sound of this frame.</summary>
    protected internal virtual void OnRender() { }

    public virtual void Dispose() { }
}
