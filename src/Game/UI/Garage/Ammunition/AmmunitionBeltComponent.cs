using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// Lists the ammunition of a vehicle's guns. For ground vehicles, the player divides the rack capacity among the shells, and
/// sets the order in which they are used.
/// </summary>
public sealed class AmmunitionBeltComponent : AmmunitionXmlComponent
{
    private const float NoticeMilliseconds = 1000;

    private readonly List<BulletCard> _bulletCards = [];
    private BulletCard? _selectedCard;
    private (string GroupKey, int ShellIndex)? _pendingSelection;
    private bool _saveOnClose;

    /// <summary>Raised when a shell is selected.</summary>
    public event Action<BulletData>? OnBulletSelected;

    public BulletData? SelectedBulletData => _selectedCard?.Shell;

    /// <summary>Selects a shell now, or when the list has been built.</summary>
    /// <param name="groupKey">Key of the gun.</param>
    /// <param name="shellIndex">Index in the gun's list of shells.</param>
    public void SelectBulletAt(string groupKey, int shellIndex)
    {
        _pendingSelection = (groupKey, shellIndex);
        ApplyPendingSelection();
    }

    public override void OnActivate()
    {
        if (AmmunitionXmlCtrl.vehicleInfo is { } vehicle)
            LoadAsync(vehicle).Forget("Loading the ammunition");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.CloseButton.Click += OnCloseClicked;
    }

    /// <summary>Saves here and not in the close button's handler, as other code can close the screen, too.</summary>
    public override void OnDeactivate()
    {
        if (_saveOnClose)
        {
            CommonDataManager.Instance.SaveStorage();
            VtrEventManager.FastDispatchEvent<AmmunitionChangedEvent>();
        }

        base.OnDeactivate();
    }

    /// <summary>Adds a selectable card. The first one is selected.</summary>
    internal void AddCard(BulletCard card)
    {
        _bulletCards.Add(card);
        card.Root.PointerPressed += (_, _) => SelectCard(card);
        if (_selectedCard is null)
            SelectCard(card);
    }

    private async Task LoadAsync(VehicleInfo vehicle)
    {
        view.BeltHint.IsVisible = vehicle.type == VehicleInfo.Type.Ground;
        if (vehicle.type == VehicleInfo.Type.Aviation)
        {
            IReadOnlyList<FlightFireData> weapons = await AmmunitionUtil.LoadFlightWeapons(vehicle);
            if (IsAlive)
                ShowBelts(weapons);
            return;
        }

        if (vehicle.type != VehicleInfo.Type.Ground)
        {
            GameDialog.ShowToast(LocalizationManager.Get("VehicleNoAmmoCustomize"), NoticeMilliseconds);
            return;
        }

        List<(string Key, TankFireParameter Gun)> guns = await AmmunitionUtil.LoadTankFireParams(vehicle);
        if (!IsAlive)
            return;

        string choiceKey = vehicle.GetChoiceKey();
        CommonData.AmmunitionConfigure? config = AmmunitionUtil.FindConfig(choiceKey);
        if (config is null)
            CommonDataManager.Instance.GetAmmunitions().Add(config = new CommonData.AmmunitionConfigure { vehicleName = choiceKey });
        foreach ((string key, TankFireParameter gun) in guns)
        {
            CommonData.AmmunitionConfigure.AmmunitionSlotInfo slot = AmmunitionUtil.ResolveSlotInfo(gun, config);
            if (!config.slotInfoList.Contains(slot))
                config.slotInfoList.Add(slot);
            _ = new WeaponGroupView(this, ctrl, view.BeltContainer, key, gun, slot);
        }

        _saveOnClose = true;
        ApplyPendingSelection();
    }

    /// <summary>Shows an aircraft's belts, which cannot be changed.</summary>
    private void ShowBelts(IReadOnlyList<FlightFireData> weapons)
    {
        foreach (FlightFireData weapon in weapons)
        {
            Control group = ctrl.GetTemplate("tpl-belt-group")!.CloneInto(view.BeltContainer);
            group.Part<TextBlock>("group-title").Text = weapon.weaponName;
            foreach ((int index, BulletData shell) in weapon.Bullets.Select(static shell => shell.GetActualBullet(0)).Index())
            {
                Control card = ctrl.GetTemplate("tpl-bullet-card")!.CloneInto(group.Part<Panel>("group-belt"));
                WeaponGroupView.WriteShell(card, shell);
                card.Part<Control>("card-slider-row").IsVisible = false;
                card.Part<Control>("card-move-col").IsVisible = false;
                AddCard(new BulletCard(weapon.weaponName, index, card, shell));
            }
        }

        ApplyPendingSelection();
    }

    private void ApplyPendingSelection()
    {
        if (_pendingSelection is { } wanted && _bulletCards.Find(card => card.GroupKey == wanted.GroupKey && card.ShellIndex == wanted.ShellIndex) is { } card)
        {
            _pendingSelection = null;
            SelectCard(card);
        }
    }

    private void SelectCard(BulletCard card)
    {
        _selectedCard?.Root.Classes.Set("g-selected", false);
        _selectedCard = card;
        card.Root.Classes.Set("g-selected", true);
        OnBulletSelected?.Invoke(card.Shell);
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.AMMUNITION_PANEL);

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => Close();
}

/// <summary>Card of a shell.</summary>
/// <param name="GroupKey">Key of the gun.</param>
/// <param name="ShellIndex">Index in the gun's list of shells.</param>
/// <param name="Shell">The shell on the card.</param>
internal sealed record BulletCard(string GroupKey, int ShellIndex, Control Root, BulletData Shell);
