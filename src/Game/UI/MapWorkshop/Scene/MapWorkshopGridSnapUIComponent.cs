namespace Vantrel.Core.MapWorkshop;

/// <summary>Steps to which the handles keep.</summary>
public sealed class MapWorkshopGridSnapUIComponent : MapWorkshopUIComponent
{
    private WorkshopSnapControl _snap = null!;

    public override void OnActivate() => _snap = new WorkshopSnapControl(UDocUIUtil.SharedTemplate("tpl-snap-control").CloneInto(view.SnapBar));

    public override void AddListeners()
    {
        base.AddListeners();
        _snap.Attach();
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _snap.Detach();
    }

    public override void BindL10n() => _snap.SetTitle(LocalizationManager.Get("EnableGrid"));

    public override void OnRecycled()
    {
        base.OnRecycled();
        _snap?.Dispose();
        _snap = null!;
    }
}
