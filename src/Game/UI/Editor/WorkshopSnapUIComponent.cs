/*
 * Clones the shared snap template into the subclass's Bar on activation and wraps it in a control
 * that lives until deactivation. Listeners and the title use that control, so OnActivate has to
 * run before AddListeners and BindL10n.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Controls for the snap steps of a workshop's gizmos.</summary>
public abstract class WorkshopSnapUIComponent : UIChildComponent
{
    private WorkshopSnapControl _snap = null!;

    /// <summary>Parent of the controls.</summary>
    protected abstract Panel Bar { get; }

    public override void OnActivate() => _snap = new WorkshopSnapControl(UDocUIUtil.SharedTemplate("tpl-snap-control").CloneInto(Bar));

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_snap.Attach, _snap.Detach);
    }

    public override void BindL10n() => _snap.SetTitle(LocalizationManager.Get("EnableGrid"));

    public override void OnDeactivate()
    {
        _snap.Dispose();
        base.OnDeactivate();
    }
}
