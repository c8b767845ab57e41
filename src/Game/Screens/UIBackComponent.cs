namespace Vantrel.Core;

/// <summary>Switches its object off at a press of the back key: for canvas screens that are nothing but a panel.</summary>
public sealed class UIBackComponent : SceneComponent
{
    protected override void OnFirstFrame() => Object.Get<UiCanvas>()!.Root.ClosesOnBack(() => Object.Active = false, () => IsWorking);
}
