using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Steps to which the handles of a workshop keep.</summary>
public abstract class WorkshopSnapUIComponent : UIChildComponent
{
    private WorkshopSnapControl _snap = null!;

    /// <summary>Where the screen has room for them.</summary>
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
