using Avalonia.Interactivity;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Repair and medical kits. Each opens buttons on the parts that it can be used on, only one kit at a time.</summary>
public sealed class TankUIModuleComponent : TankUIComponent, IQuarterTickable
{
    private readonly FilledImage[] _repairFills = new FilledImage[VehicleModuleManager.MaxRepairKitCount];
    private readonly PropValue<bool> _isShowRepairKit = new(), _isShowCrew = new();
    private IReadOnlyList<InternalModule> _internalModules = [];
    private VehicleModuleManager? _manager;

    private static bool IsAutoSubstitute => CommonDataManager.Instance.GetMiscSetting().isAutoSubstituteCrew_v2 == EToggleOption.opened;

    private bool HasManualRepairBuff => vehicleInitSystem.VehicleBuffContainer?.GetBuff<VehicleModuleManualRepairBuff>() is not null;

    private bool HasRepairable => _manager?.GetRepairable().Any() == true;

    private bool HasCrewToMove => _manager?.TryGetCrewManager(out VehicleModuleCrewManager? crew) == true &&
        crew.CanSubstitutableCrewList().Length + crew.CanRevertibleCrewList().Length > 0;

    public override void OnActivate()
    {
        base.OnActivate();
        _internalModules = VehicleModuleUtil.GetModules(vehicleInitSystem);
        _manager = vehicleInitSystem.ModuleManager;
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        ShowKey(view.repairKitShortKey, keys.RepairKit, "RepairButtonInfo");
        ShowKey(view.medKitShortKey, keys.MedKit, "MedKitButtonInfo");
        view.hpInfo.IsVisible = GameDataManager.IsHpRequired;
        view.moduleDamage.IsVisible = GameDataManager.IsModuleMode;
        view.medKit.IsVisible = !IsAutoSubstitute;
        view.repairKitActive.IsVisible = view.medKitActive.IsVisible = false;
        for (int i = 0; i < _repairFills.Length; i++)
            _repairFills[i] = view.repairKit.Part<FilledImage>($"Point_{i + 1}");

        // Show how many kits are left: the vehicle may have used some already, under the player or a bot.
        ShowKits(_manager?.RepairKitCount.Get() ?? 0);
        RefreshMedKitColor();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        view.repairKit.Click += OnRepairKitClicked;
        view.medKit.Click += OnMedKitClicked;
        ListenToKey(keys.RepairKit, _ => ToggleRepairKit());
        ListenToKey(keys.MedKit, _ => ToggleMedKit());
        Listen(_isShowRepairKit, OnShowRepairKitChanged);
        Listen(_isShowCrew, OnShowCrewChanged);
        if (_manager is not null)
            Listen(_manager.RepairKitCount, OnRepairKitChanged);
        Listen(vehicleInitSystem.VehicleBuffContainer?.OnBuffAdded, OnBuffAdded);
        Listen(vehicleInitSystem.VehicleBuffContainer?.OnBuffRemoved, OnBuffRemoved);
        foreach (InternalModule module in _internalModules)
        {
            Listen(module.Component?.OnStateChanged, OnModuleChanged);
            Listen(module.Component?.OnSubstituted, OnModuleChanged);
        }
    }

    /// <summary>Fills the icon of the next repair kit while the crew prepares that kit.</summary>
    public void QuarterTick(float interval)
    {
        if (!vehicleInitSystem.IsAlive || _manager is null)
            return;

        int kits = _manager.RepairKitCount.Get();
        if (kits < _repairFills.Length && vehicleInitSystem.VehicleBuffContainer?.GetBuff<VehicleModuleRepairKitRecoverBuff>() is { } recovery)
            _repairFills[kits].Amount = 1 - recovery.Duration / recovery.MaxDuration;
    }

    private void OnRepairKitClicked(object? sender, RoutedEventArgs e) => ToggleRepairKit();
    private void OnMedKitClicked(object? sender, RoutedEventArgs e) => ToggleMedKit();

    private void ToggleRepairKit()
    {
        if (_manager is null)
            return;

        bool canRepair = _manager.RepairKitCount.Get() > 0 && !HasManualRepairBuff && HasRepairable;
        _isShowRepairKit.Set(canRepair && !_isShowRepairKit.Get());
        if (_isShowRepairKit.Get())
            _isShowCrew.Set(false);
    }

    private void ToggleMedKit()
    {
        if (IsAutoSubstitute)
            return;

        _isShowCrew.Set(HasCrewToMove && !_isShowCrew.Get());
        if (_isShowCrew.Get())
            _isShowRepairKit.Set(false);
    }

    private void OnShowRepairKitChanged(bool wasShown, bool isShown)
    {
        view.repairKitActive.IsVisible = isShown;
        VtrEventManager.DispatchEvent(new ToggleManualRepairUIEvent { IsShow = isShown });
    }

    private void OnShowCrewChanged(bool wasShown, bool isShown)
    {
        view.medKitActive.IsVisible = isShown;
        VtrEventManager.DispatchEvent(new ToggleCrewUIEvent { IsShow = isShown });
    }

    private void OnRepairKitChanged(int before, int now) => ShowKits(now);

    private void ShowKits(int kits)
    {
        for (int i = 0; i < _repairFills.Length; i++)
            _repairFills[i].Amount = i < kits ? 1 : 0;
    }

    /// <summary>Closes the repair list once a repair kit is in use.</summary>
    private void OnBuffAdded(IBuffCaster buff)
    {
        if (buff is VehicleModuleManualRepairBuff)
            _isShowRepairKit.Set(false);
    }

    /// <summary>
    /// Closes the crew list when a change of posts ends. Otherwise a number key might send the man back, while the player means a shell.
    /// </summary>
    private void OnBuffRemoved(IBuffCaster buff)
    {
        if (buff is VehicleModuleCrewSubstituteBuff)
            _isShowCrew.Set(false);
    }

    /// <summary>Closes an empty list: it is invisible, and would take a shell's number key for a part that breaks later.</summary>
    private void OnModuleChanged(InternalModule module)
    {
        RefreshMedKitColor();
        if (_isShowRepairKit.Get() && !HasRepairable)
            _isShowRepairKit.Set(false);
        if (_isShowCrew.Get() && !HasCrewToMove)
            _isShowCrew.Set(false);
    }

    /// <summary>Colours the medical kit red while all drivers, all gunners or all loaders are out of action and not replaced.</summary>
    private void RefreshMedKitColor()
    {
        if (vehicleInitSystem.IsAlive && !IsAutoSubstitute)
            view.medKitIcon.Tint = IsMissing(ECrewType.Driver) || IsMissing(ECrewType.Gunner) || IsMissing(ECrewType.Reloader) ? HudColors.Bad : Brushes.White;
    }

    private bool IsMissing(ECrewType role) => VehicleModuleUtil.GetWorkingCrewCount(_internalModules, role, out int total) <= 0 && total > 0;
}
