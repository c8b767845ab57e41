/*
 * Shows the followed unit's name and the shells of its first gun. Each quarter tick compares the
 * overlay's target with the last one; a change rewrites the name and rebuilds the ammunition
 * entries. While there is a gun, UpdateAmmo then refreshes the counts and moves the highlight on
 * every 5 seconds, with the figures of the highlighted shell beside it. RebuildAmmo resets the
 * cycle together with the entries, so that the index never points past a shorter list.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The spectated player, and the ammunition of his gun. The details cycle through the kinds of shells.</summary>
public sealed class OBTargetInfoComponent : OBUIComponent, IQuarterTickable
{
    /// <summary>In seconds.</summary>
    private const float CycleInterval = 5;

    private readonly List<AmmoEntry> _ammoEntries = [];
    private BaseInitSystem? _lastTarget;
    private int _cycleIndex;
    private float _cycleTimer;
    /// <summary>
    /// The entry whose highlight and figures are on screen; -1 for none, which makes the next
    /// update apply entry 0.
    /// </summary>
    private int _appliedCycleIndex = -1;

    public override void OnActivate()
    {
        base.OnActivate();
        view.BottomPanel.IsVisible = false;
        // Opacity rather than IsVisible, so the hidden figures keep their space in the layout.
        view.BulletStatsContainer.Opacity = 0;
    }

    public void QuarterTick(float interval)
    {
        BaseInitSystem? target = ctrl.CurrentTarget;
        if (target != _lastTarget)
        {
            _lastTarget = target;
            view.BottomPanel.IsVisible = target is not null;
            view.TargetName.Text = target is null ? "" : NameOf(target);
            RebuildAmmo(GunOf(target));
        }

        if (GunOf(target) is { } gun)
            UpdateAmmo(gun, interval);
    }

    private static string NameOf(BaseInitSystem target)
    {
        // The owner's nickname comes first, then the unit's own PlayerName. If the name is empty,
        // the vehicle stands alone, without the dash.
        string player = target.OwnerBattlePlayer?.NickName ?? target.PlayerName, vehicle = target.VehicleInfo?.GetDisplayName() ?? "";
        return player.Length > 0 ? $"{player}  —  {vehicle}" : vehicle;
    }

    /// <summary>
    /// Null for no target, for a unit that is not a vehicle, and for a vehicle without guns.
    /// </summary>
    private static TankFire? GunOf(BaseInitSystem? target) => (target as VehicleInitSystem)?.vehicleComponents.tankfireList.FirstOrDefault();

    private void RebuildAmmo(TankFire? gun)
    {
        view.AmmoList.Children.Clear();
        _ammoEntries.Clear();
        view.BulletStatsContainer.Opacity = 0;
        (_cycleIndex, _cycleTimer, _appliedCycleIndex) = (0, 0, -1);
        for (int i = 0; i < (gun?.bulletDataList.Count ?? 0); i++)
        {
            // Lists the shells that the gun carries by default. The index is stored with the entry
            // because gaps are left out: default counts of 20, 0 and 5 give two entries, with
            // indexes 0 and 2.
            if (i < gun!.defaultBulletCountList.Length && gun.defaultBulletCountList[i] > 0)
                _ammoEntries.Add(CreateAmmoEntry(gun.bulletDataList[i], i));
        }
    }

    private AmmoEntry CreateAmmoEntry(BulletData shell, int index)
    {
        Control root = RootUI.GetTemplate("tpl-ammo-entry")!.Clone();
        if (shell.GetBulletIcon() is { } icon)
            root.Part<Icon>("ammo-icon").Sprite = UiSprite.Of(icon);
        root.Part<TextBlock>("ammo-type").Text = shell.GetWarheadLocalizedName();
        view.AmmoList.Children.Add(root);
        return new AmmoEntry(root, root.Part<TextBlock>("ammo-count"), index, shell);
    }

    private void UpdateAmmo(TankFire gun, float interval)
    {
        foreach (AmmoEntry entry in _ammoEntries)
        {
            // Text is written only when a count changes. An index beyond the array keeps its last
            // text.
            if (entry.BulletIndex >= gun.bulletCountList.Length || entry.ShownCount == gun.bulletCountList[entry.BulletIndex])
                continue;

            entry.ShownCount = gun.bulletCountList[entry.BulletIndex];
            entry.Count.Text = $"{entry.ShownCount}";
        }

        if (_ammoEntries.Count == 0)
            return;

        _cycleTimer += interval;
        // Wraps to the first shell after the last. With a single entry the index stays 0, so the
        // check below ends the update.
        if (_cycleTimer >= CycleInterval)
            (_cycleTimer, _cycleIndex) = (0, (_cycleIndex + 1) % _ammoEntries.Count);
        if (_cycleIndex == _appliedCycleIndex)
            return;

        _appliedCycleIndex = _cycleIndex;
        // Goes through all entries, to clear the old highlight as well as set the new one.
        for (int i = 0; i < _ammoEntries.Count; i++)
        {
            _ammoEntries[i].Root.Classes.Set("ob-ammo-entry-active", i == _cycleIndex);
            _ammoEntries[i].Count.Classes.Set("ob-ammo-count-active", i == _cycleIndex);
        }

        ShowFigures(_ammoEntries[_cycleIndex].Data);
    }

    private void ShowFigures(BulletData shell)
    {
        view.StatTNTLabel.Text = string.Create(CultureInfo.CurrentCulture, $"{shell.moduleData.explosiveMassEqualTNT:F0}g");
        view.StatMassLabel.Text = string.Create(CultureInfo.CurrentCulture, $"{shell.moduleData.mass:F2}kg");
        view.StatFuseDelayLabel.Text = string.Create(CultureInfo.CurrentCulture, $"{shell.moduleData.fuseDelay:F1}m");
        view.StatFuseSensLabel.Text = string.Create(CultureInfo.CurrentCulture, $"{shell.moduleData.fuseSensitivity:F0}mm");
        // Shown only now that the labels hold this gun's figures; RebuildAmmo had hidden them.
        view.BulletStatsContainer.Opacity = 1;
    }

    private sealed class AmmoEntry(Control root, TextBlock count, int bulletIndex, BulletData data)
    {
        public Control Root { get; } = root;
        public TextBlock Count { get; } = count;

        /// <summary>Index in the gun's list of shells.</summary>
        public int BulletIndex { get; } = bulletIndex;
        public BulletData Data { get; } = data;
        /// <summary>
        /// Starts at -1, which is no real count, so that even a count of 0 gets written.
        /// </summary>
        public int ShownCount { get; set; } = -1;
    }
}
