namespace Vantrel.Core;

/// <summary>Keeps an object only if it is meant for desktops. (Scenes contain all three flags.)</summary>
public sealed class PlatformSpecificComponent : SceneComponent
{
    public bool isAndroid;
    public bool isIPhone;
    public bool isStandalone;

    protected override void OnFirstFrame() => Object.Active = isStandalone;
}
