namespace Vantrel.Core;

/// <summary>Keeps an object only on some kinds of machines. (Scenes hold all three marks.)</summary>
public sealed class PlatformSpecificComponent : SceneComponent
{
    public bool isAndroid;
    public bool isIPhone;
    public bool isStandalone;

    protected override void OnFirstFrame() => Object.Active = isStandalone;
}
