using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// State of the main gun: its reload time, and the cards of its shells, from which the player chooses the next one. Guns of the same
/// trigger with the same shells count as one gun.
/// </summary>
public sealed class TankUIReloadComponent : TankUIComponent, IUpdatable, IQuarterTickable
{
    private const int Unset = int.MinValue;

    /// <summary>Longer magazines are not drawn, as they would reach far across the screen. The time and count on the card suffice.</summary>
    private const int MaxDrawnMagazine = 8;

    /// <summary>In seconds. If one button both selects the next shell and refills the magazine, holding it this long refills.</summary>
    private const double RefillHoldTime = 0.5;

    /// <summary>Cards of the shells, by the ID that the gun gives each shell.</summary>
    private readonly Dictionary<int, ReloadInfo> _reloadInfoMap = [];
    private readonly List<FilledImage> _magazine = [];
    private readonly Dictionary<TankFire, Listener> _gunListeners = [];
    private UIPoolComponent _ammoPool = null!, _magazinePool = null!;
    private TankFire? _mainGun;
    private TextBlock? _shownReload;
    private int _shownTenths = Unset;
    private string? _shownSuffix;
    private int _shownSlowdown = Unset;

    /// <summary>The press of a button for both the next shell and the magazine: the shell before the press, and the time.</summary>
    private (int ShellBefore, double Time)? _heldPress;

    /// <summary>The main gun, and those that the same trigger fires, if they have the same shells.</summary>
    private IEnumerable<TankFire> FireGroup => VehicleComponents.tankFireFireGroupManager.GunsOf(_mainGun!)
        .Union(VehicleComponents.tankfireList.Where(static gun => gun.tankFireParam is { canFireIfMainClick: true }))
        .Where(gun => ShellsOf(gun).SequenceEqual(ShellsOf(_mainGun!)));

    private TextBlock ReloadLabel => playerCamera is { inZoomState: true } ? view.zoomReloading : view.commonReloading;

    public override void OnActivate()
    {
        base.OnActivate();
        _ammoPool = new UIPoolComponent(view.ammoTemplate);
        _magazinePool = new UIPoolComponent(view.templateDrumShell);
        ShowGun();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(VehicleComponents.mainTankFireIndex, (_, _) => ShowGun());
        Listen(VehicleComponents.tankfireList, OnTankFireListChanged);
        foreach (TankFire gun in VehicleComponents.tankfireList)
            RegisterTankFireCallbacks(gun);
        OnClick(view.reloadMega, VehicleComponents.ReloadMagazines);
        Listen<NumericalKeyEvent>(SelectAmmunition);
        GameControl keys = InputActionManager.Instance.gameControl;
        ListenToKey(keys.Ground.NextAmmo, OnNextAmmoPerformed);
        Listen(() => keys.Ground.NextAmmo.Canceled += OnNextAmmoReleased, () => keys.Ground.NextAmmo.Canceled -= OnNextAmmoReleased);

        // On a gamepad, resetting the range and selecting the fourth shell share a button. If there is a fourth card, the button selects the shell.
        InputAction resetsRange = keys.Ground.GunElevationReset, fourthCard = keys.VehicleBase.SelectForth;
        Listen(() => resetsRange.GiveWayTo(fourthCard, () => _reloadInfoMap.Count >= 4), () => resetsRange.StopGivingWayTo(fourthCard));
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        foreach (Listener listener in _gunListeners.Values)
            listener.StopAllListening();
    }

    public void Update(float dt)
    {
        if (_mainGun is null)
            return;

        if (_heldPress is { } press && GameTime.RealNow - press.Time >= RefillHoldTime)
            RefillInstead(press.ShellBefore);

        TankFire gun = VehicleComponents.tankFireFireGroupManager.GunOnTurn(_mainGun);
        bool isWaiting = !(gun.IsReloaded() && gun.IsInRangeFire());
        view.fire01.Classes.Set("g-waiting", isWaiting);
        view.fire02.Classes.Set("g-waiting", isWaiting);

        switch (gun.ReloadPlugin)
        {
            case SimpleReloadPlugin simple:
                UpdateSimpleReload(gun, simple);
                break;
            case MagazineReloadPlugin magazine:
                UpdateMagazineReload(gun, magazine);
                break;
            case DrumReloadPlugin drum:
                UpdateDrumReload(drum);
                break;
            case EnergyReloadPlugin energy:
                UpdateEnergyReload(gun, energy);
                break;
        }
    }

    /// <summary>Updates the reload penalty.</summary>
    public void QuarterTick(float interval)
    {
        int slowdown = Math.Min(0, (int)MathF.Round((_mainGun?.GetDeltaTimeBuffedCoff() - 1 ?? 0) * 100));
        if (slowdown == _shownSlowdown)
            return;

        _shownSlowdown = slowdown;
        view.commonReloadDebuff.Text = slowdown < 0 ? $"{slowdown}%" : "";
    }

    /// <summary>Shows the cards and the magazine of the main gun.</summary>
    private void ShowGun()
    {
        _mainGun = VehicleComponents.mainTankFire;
        _heldPress = null;
        _ammoPool.Clear();
        _reloadInfoMap.Clear();
        _magazinePool.Clear();
        _magazine.Clear();
        if (_mainGun is null)
            return;

        view.reloadMega.IsVisible = IsMobile && _mainGun.ReloadPlugin is MagazineReloadPlugin;
        InitAmmo(_mainGun);
        InitMagazine(_mainGun);
        RefreshMagazine();
        RefreshAmmoInfo();
    }

    private void InitAmmo(TankFire gun)
    {
        int[] order = gun.preferredBulletOrder ?? [.. Enumerable.Range(0, gun.bulletDataList.Count)];
        foreach (int shell in order.Where(shell => gun.defaultBulletCountList[shell] > 0))
        {
            int cardIndex = _reloadInfoMap.Count;
            var button = (Button)_ammoPool.Get();
            var card = new ReloadInfo(cardIndex, (Control)button.Content!, button.Part<FilledImage>("AmmoFill"), button.Part<TextBlock>("AmmoCount"));
            VehicleBaseNumericalKeyComponent.ShowKey(button.Part<TextBlock>("Key"), cardIndex + 1);
            BulletData kind = gun.bulletDataList[shell];
            button.Part<Icon>("AmmoImage").Sprite = UiSprite.Of(kind.GetBulletIcon());
            KeyPrompts.Bind(button, () => ToolTip.SetTip(button, kind.GetBulletName()));
            button.Tag = shell;
            button.Click -= OnCardClicked;
            button.Click += OnCardClicked;
            _reloadInfoMap.Add(shell, card);
        }
    }

    private void InitMagazine(TankFire gun)
    {
        int shells = gun.ReloadPlugin switch
        {
            MagazineReloadPlugin when gun.tankFireParam!.advanceFireClass is { disableMegaIcon: false, MaxSmallAmmo: <= MaxDrawnMagazine and var size } => size,
            DrumReloadPlugin when !gun.tankFireParam!.drumFire.disableMegaIcon => gun.tankFireParam.drumFire.reloadTime.Count,
            _ => 0
        };
        for (int i = 0; i < shells; i++)
            _magazine.Add(_magazinePool.Get().Part<FilledImage>("Fill"));
    }

    private void RefreshAmmoInfo()
    {
        if (_mainGun?.currentBullet is { } loaded)
        {
            view.fire01AmmoCount.Text = StringManager.Instance.GetString(Count(_mainGun.currentBulletId));
            view.fire01AmmoType.Text = loaded.GetWarheadLocalizedName();
        }

        foreach ((int shell, ReloadInfo card) in _reloadInfoMap)
        {
            card.Count.Text = StringManager.Instance.GetString(Count(shell));
            card.Face.Classes.Set("g-selected", shell == _mainGun!.currentBulletId);
            card.Fill.Amount = 0;
        }
    }

    /// <summary>Shows the shells that are left in a magazine.</summary>
    private void RefreshMagazine()
    {
        if (_mainGun?.ReloadPlugin is not MagazineReloadPlugin magazine)
            return;

        for (int i = 0; i < _magazine.Count; i++)
            _magazine[i].Amount = i < magazine.MegaNowNumber ? 1 : 0;
    }

    private void UpdateSimpleReload(TankFire gun, SimpleReloadPlugin reload)
    {
        bool isReady = reload.IsReloaded();
        ShowProgress(reload.GetReloadProgress());
        SetReloadTimeText(isReady ? gun.GetReloadTime() : reload.GetReloadLeftTime(), isReady);
    }

    /// <summary>Shows a magazine gun's reload time. It has a unit only while a magazine is being loaded.</summary>
    private void UpdateMagazineReload(TankFire gun, MagazineReloadPlugin magazine)
    {
        bool isReady = magazine.IsReloaded();
        TankFireParameter.AdvanceFireClass times = gun.tankFireParam!.advanceFireClass;
        float afterShot = gun.GetReloadSpeedBuffedValue(magazine.MegaNowNumber == 1 ? times.LargeReloadTime : times.SmallReloadTime);
        ShowProgress(magazine.GetReloadProgress());
        SetReloadTimeText(isReady ? afterShot : magazine.GetReloadLeftTime(), isReady, magazine.IsMegaFullReloaded ? "" : "s");
    }

    private void UpdateDrumReload(DrumReloadPlugin drum)
    {
        int newest = drum.GetDrumActiveID();
        float untilNext = drum.GetDrumReloadTime().Slot;
        for (int i = 0; i < _magazine.Count; i++)
            _magazine[i].Amount = i <= newest ? 1 : i == newest + 1 ? drum.GetDrumFillAmount().Slot : 0;

        ShowProgress(drum.GetReloadProgress());
        bool hasShell = newest >= 0;
        SetReloadTimeText(hasShell && untilNext == 0 ? drum.GetDrumSlotReloadTime(newest) : untilNext, hasShell, " s");
    }

    /// <summary>Shows the charging time of an energy weapon. Between two shots of one charge, the pause is too short to show a time.</summary>
    private void UpdateEnergyReload(TankFire gun, EnergyReloadPlugin energy)
    {
        bool isReady = energy.IsReloaded();
        if (isReady || energy.IsEnergyEmpty())
        {
            ShowProgress(energy.GetReloadProgress());
            SetReloadTimeText(isReady ? gun.GetReloadTime() : energy.GetReloadLeftTime(), isReady);
            return;
        }

        ReloadLabel.Text = LocalizationManager.Get("GunFiring");
        ReloadLabel.Foreground = HudColors.Fair;
        _shownTenths = Unset;
    }

    /// <summary>Shows the progress of the reload on the fire buttons for touch, and on the card of the shell that is being loaded.</summary>
    private void ShowProgress(float progress)
    {
        view.fire01ReloadFill.Amount = view.fire02ReloadFill.Amount = progress;
        if (_reloadInfoMap.TryGetValue(_mainGun!.currentBulletId, out ReloadInfo? card))
            card.Fill.Amount = progress < 1 ? progress : 0;
    }

    private void SetReloadTimeText(float seconds, bool isReady) => SetReloadTimeText(seconds, isReady, isReady ? "" : "s");

    private void SetReloadTimeText(float seconds, bool isReady, string suffix)
    {
        TextBlock label = ReloadLabel;
        if (VehicleComponents.tankFireFireGroupManager.GunOnTurn(_mainGun!).HasNothingToFire)
        {
            label.Text = LocalizationManager.Get("SupplyAmmo");
            label.Foreground = HudColors.Bad;
            _shownTenths = Unset;
            return;
        }

        label.Foreground = isReady ? HudColors.Good : HudColors.Bad;
        int tenths = Math.Max(0, (int)MathF.Round(seconds * 10));
        if (label == _shownReload && tenths == _shownTenths && suffix == _shownSuffix)
            return;

        (_shownReload, _shownTenths, _shownSuffix) = (label, tenths, suffix);
        label.Text = $"{tenths / 10}.{tenths % 10}{suffix}";
    }

    private void OnCardClicked(object? sender, RoutedEventArgs e) => Load((int)((Button)sender!).Tag!);

    private void SelectAmmunition(NumericalKeyEvent key)
    {
        if (key.NumericalKeyType != ENumericalKeyType.Ammunition)
            return;

        foreach ((int shell, ReloadInfo card) in _reloadInfoMap)
        {
            if (card.ActiveIndex == key.Index)
            {
                Load(shell);
                return;
            }
        }
    }

    private void OnNextAmmoPerformed(InputActionContext context)
    {
        if (_mainGun?.FindNextBullet() is not { } shell)
            return;

        InputAction refill = InputActionManager.Instance.gameControl.Ground.ReloadMaga;
        _heldPress = refill.Bindings.Any(binding => binding.EffectivePath == context.Control?.Path) ? (_mainGun.currentBulletId, context.Time) : null;
        Load(shell);
    }

    private void OnNextAmmoReleased(InputActionContext context) => _heldPress = null;

    private void RefillInstead(int shellBefore)
    {
        _heldPress = null;
        if (!VehicleComponents.tankFireFireGroupManager.GunsOf(_mainGun!).Any(static gun => gun.ReloadPlugin is MagazineReloadPlugin { IsPartUsed: true }))
            return;

        Load(shellBefore);
        VehicleComponents.ReloadMagazines();
    }

    private void Load(int shell)
    {
        foreach (TankFire gun in FireGroup)
            gun.SelectBullet(shell);
    }

    private int Count(int shell) => FireGroup.Sum(gun => gun.bulletCountList[shell]);

    private static IEnumerable<string> ShellsOf(TankFire gun) => gun.bulletDataList.Select(static shell => shell.GetBulletName());

    private void OnTankFireListChanged(ObservedList<TankFire> guns, ListChangedEventArgs<TankFire> change)
    {
        if (change.Action == ListChangedAction.Add)
            RegisterTankFireCallbacks(change.Item);
        else if (change.Action == ListChangedAction.Remove && _gunListeners.Remove(change.Item, out Listener? listener))
            listener.StopAllListening();
    }

    private void RegisterTankFireCallbacks(TankFire gun)
    {
        Listener listener = _gunListeners[gun] = new Listener();
        listener.Listen(gun.OnFired, OnFired);
        listener.Listen(gun.OnBulletCountChanged, RefreshAmmoInfo);
        listener.Listen(gun.OnToggleBulletID, (_, _) => RefreshAmmoInfo());
        if (gun.ReloadPlugin is MagazineReloadPlugin magazine)
        {
            listener.Listen(magazine.OnReloadMega, RefreshMagazine);
            listener.Listen(magazine.OnReloadMegaComplete, _ => RefreshMagazine());
        }
        else if (gun.ReloadPlugin is EnergyReloadPlugin energy)
        {
            // Ammunition is taken from the stock when the gun is charged, not when it fires.
            listener.Listen(energy.OnEnergyReloaded, RefreshAmmoInfo);
        }
    }

    private void OnFired(IBaseFireSystem gun, long index)
    {
        RefreshAmmoInfo();
        RefreshMagazine();
    }

    /// <summary>The card of one kind of shell. Its position is also its number key.</summary>
    private sealed record ReloadInfo(int ActiveIndex, Control Face, FilledImage Fill, TextBlock Count);
}
