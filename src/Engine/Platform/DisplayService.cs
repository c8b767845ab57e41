namespace Vantrel.Engine;

/// <summary>Knows the display of a scene. The launcher adds it with a window; whoever has none gets a <see cref="HeadlessDisplay"/>.</summary>
public sealed class DisplayService(IDisplay display) : SceneService
{
    public DisplayService() : this(new HeadlessDisplay()) { }

    public IDisplay Display { get; } = display;

    /// <summary>The window's events come in with those of the input devices, so that these must be there as well.</summary>
    protected internal override void OnStart() => Host.Service<InputDevices>();
}
