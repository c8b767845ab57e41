namespace Vantrel.Core;

/// <summary>Switches its object off at a press of the back key: for canvas screens that are nothing but a panel.</summary>
public sealed class UIBackComponent : SceneComponent
{
    protected override void OnEnabled() => ExitEvent.Instance.AddListener(OnBack);
    protected override void OnDisabled() => ExitEvent.Instance.RemoveListener(OnBack);

    private void OnBack(ExitContext context)
    {
        if (context.TryUse())
            Object.Active = false;
    }
}
