/*
 * Builds a row for each gun in tankfireList that is not ForceHidden, and keeps the gun with its
 * bar and caption in _references. Activation or a change of the gun list rebuilds the rows through
 * RefreshReferences, Update then fills the bars, and a shell switch rewrites the captions.
 * OnActivate must run before any rebuild or RemoveListeners, because both reach _reloadPool
 * through DropRows.
 */
using Avalonia.Controls;
using Avalonia.Media;
using GameColor = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>Reload bars of the guns. The settings decide whether they are shown; the action menu overrides that for one vehicle.</summary>
public sealed class TankUIReloadGroupUIComponent : TankUIComponent, IUpdatable
{
    private static readonly IBrush NotReady = HudColors.Brush(new GameColor(1, 0.55f, 0.18f)), Ready = HudColors.Brush(new GameColor(0.18f, 1, 0.55f));

    private readonly List<ReloadUIReference> _references = [];
    private UIPoolComponent _reloadPool = null!;

    public override void OnActivate()
    {
        base.OnActivate();
        _reloadPool = new UIPoolComponent(view.reloadTemplate);
        view.reloadGroup.IsVisible = CommonDataManager.Instance.GetMiscSetting().reloadInfoDisplay.ToBool();
        RefreshReferences();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(VehicleComponents.tankfireList, (_, _) => RefreshReferences());
        Listen<ClientVehicleActionClickEvent>(HandleClientVehicleActionClickEvent);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // The shell listeners are added on the guns directly, not through Listen, so they are
        // taken off here along with the rows.
        DropRows();
    }

    public void Update(float dt)
    {
        if (!view.reloadGroup.IsVisible)
            return;

        foreach ((TankFire gun, Bar fill, _) in _references)
        {
            fill.Value = gun.IsReloaded() ? 1 : gun.GetReloadProgress();
            // Green needs both a finished reload and IsInRangeFire; a loaded gun that fails the
            // second test shows a full bar in the NotReady colour.
            fill.Fill = gun.IsReloaded() && gun.IsInRangeFire() ? Ready : NotReady;
        }
    }

    /// <summary>Rebuilds the rows. Their numbers are those of the guns in the vehicle, so hidden guns leave gaps.</summary>
    private void RefreshReferences()
    {
        // Must come first: a gun that stays in the list would otherwise get a second listener and
        // a second row.
        DropRows();
        foreach ((int index, TankFire gun) in VehicleComponents.tankfireList.Index())
        {
            if (gun.tankFireParam!.reloadStatePreferType == EReloadStatePreferType.ForceHidden)
                continue;

            Control row = _reloadPool.Get();
            // The index counts skipped guns too: with the second of three guns hidden, the rows
            // read 1 and 3.
            row.Part<TextBlock>("Index").Text = StringManager.Instance.GetString(index + 1);
            _references.Add(new ReloadUIReference(gun, row.Part<Bar>("Fill"), row.Part<TextBlock>("Info")));
            gun.OnToggleBulletID.AddListener(OnToggleBulletID);
        }

        RefreshInfo();
    }

    private void DropRows()
    {
        // Unsubscribe before clearing, since _references is what tells which guns were subscribed.
        foreach (ReloadUIReference row in _references)
            row.tankFire.OnToggleBulletID.RemoveListener(OnToggleBulletID);
        _references.Clear();
        _reloadPool.Clear();
    }

    private void RefreshInfo()
    {
        foreach (ReloadUIReference row in _references)
            row.infoTxt.Text = GunCaption.Of(row.tankFire);
    }

    private void OnToggleBulletID(TankFire gun, int shell) => RefreshInfo();

    private void HandleClientVehicleActionClickEvent(ClientVehicleActionClickEvent click)
    {
        // Flips the visibility without writing the setting, so the next OnActivate goes back to
        // the stored choice.
        if (click.VehicleAction == EVehicleAction.ToggleReloadState)
            view.reloadGroup.IsVisible = !view.reloadGroup.IsVisible;
    }

    private sealed record ReloadUIReference(TankFire tankFire, Bar fillImg, TextBlock infoTxt);
}
