namespace Vantrel.Core;

/// <summary>Keeps an object active only if it is meant for desktops. The flags of other platforms are unused, but stored in scenes.</summary>
public sealed class PlatformSpecificComponent : SceneComponent
{
    public bool isAndroid;
    public bool isIPhone;
    public bool isStandalone;

    protected override void OnFirstFrame() => Object.Active = isStandalone;
}
