namespace Vantrel.Engine;

/// <summary>Gives access to a scene's display: a <see cref="HeadlessDisplay"/>, unless the service is added with another one.</summary>
public sealed class DisplayService(IDisplay display) : SceneService
{
    public DisplayService() : this(new HeadlessDisplay()) { }

    public IDisplay Display { get; } = display;

    /// <summary>The input devices poll the window's events too, so they must exist.</summary>
    protected internal override void OnStart() => Host.Service<InputDevices>();
}
