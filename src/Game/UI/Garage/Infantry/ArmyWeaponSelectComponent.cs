/*
 * Drives the preset screen for the soldier left in ArmyWeaponXmlCtrl.soldierInfo. Loadouts holds
 * the data, and this component keeps the lists it returned. Selecting, deleting or changing a
 * preset calls Loadouts and then ShowChange, which marks the screen dirty, fetches the presets
 * again and redraws the slots. The order of the weapon list depends on the active slot, so it is
 * rebuilt when the slot changes, while other changes only rebind its rows. The catalog and the
 * available weapons are read once, on activation.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode.Campaign;
using Loadouts = Vantrel.Core.FPS.ArmyWeaponLoadoutManager;

namespace Vantrel.Core;

/// <summary>
/// Weapon presets of soldiers: the list of presets, the two weapons of the current one, and the available weapons. Changes are saved at
/// once. Those of weapons are reported in a single event when the screen closes.
/// </summary>
public sealed class ArmyWeaponSelectComponent : UIChildComponent<ArmyWeaponXmlCtrl, ArmyWeaponPanel_ViewBinding>
{
    private const string SelectedClass = "g-selected", Nothing = "--";

    /// <summary>
    /// Slot cards and list rows have a binder each because their numbers, the last argument of
    /// Load, overlap: slot 1 and row 1 are different icons.
    /// </summary>
    private readonly VehicleThumbnailBinder _slotThumbBinder = new(), _pickThumbBinder = new();
    private SoliderInfo? _soliderInfo;
    private List<ArmyWeaponPreset> _presets = [];
    private ArmyWeaponPreset? _current;
    /// <summary>
    /// The catalog resolves guids to weapons, the available list decides about warnings, and the
    /// pickable list is the available one in display order. Row tags index the pickable list, so it
    /// must not be reordered without rebinding the rows.
    /// </summary>
    private List<WeaponInfo> _catalog = [], _available = [], _pickable = [];
    private SlotCard[] _slots = [];
    private int _activeSlot;
    /// <summary>
    /// Set by ShowChange and not compared with the starting state: swapping a weapon and swapping
    /// it back still sends the event. Renaming leaves it alone, as no weapon changes.
    /// </summary>
    private bool _dirty;

    private string SoldierGuid => _soliderInfo?.GetLoadGUID() ?? "";

    public override void OnActivate()
    {
        (_soliderInfo, _catalog, _available) = (ArmyWeaponXmlCtrl.soldierInfo, Loadouts.GetAllWeapons(), Loadouts.GetAvailableWeapons());
        // The position in this array is the slot number passed to GetSlotGuid and SetPresetWeapon,
        // so the order must match the numbering in Loadouts.
        _slots =
        [
            new(view.PrimarySlotCard, view.PrimarySlotIcon, view.PrimarySlotName, view.PrimarySlotType, view.PrimarySlotRank, view.PrimarySlotWarning),
            new(view.SecondarySlotCard, view.SecondarySlotIcon, view.SecondarySlotName, view.SecondarySlotType, view.SecondarySlotRank, view.SecondarySlotWarning)
        ];
        (view.PresetList.MakeRow, view.PresetList.BindRow) = (() => MakeRow("tpl-preset-item", OnPresetClicked), BindPresetItem);
        (view.WeaponPickList.MakeRow, view.WeaponPickList.BindRow) = (() => MakeRow("tpl-weapon-card", OnWeaponClicked), BindWeaponCard);
        view.CloseButton.Click += static (_, _) => UDocUIManager.Instance.RemoveUI(UDocUIEnum.ARMY_WEAPON_PANEL);
        view.AddPresetButton.Click += (_, _) => AddPreset();
        view.RenamePresetButton.Click += (_, _) => RenamePreset();
        view.DeletePresetButton.Click += (_, _) => DeletePreset();
        // The loop variables are new in each round, so each handler keeps its own slot number.
        foreach ((int slot, SlotCard card) in _slots.Index())
            UDocUIUtil.OnClick(card.Root, () => OnSlotClicked(slot));

        // Must precede the pick list, whose rows look at the current preset to find the selected
        // weapon. The slot cards are filled in BindL10n.
        ReloadPresets();
        RefreshPickList();
    }

    public override void BindL10n()
    {
        view.SoldierNameLabel.Text = _soliderInfo?.GetDisplayName() ?? "";
        // Weapon names and types are translated texts, so the cards, the details and the weapon
        // rows are all redrawn.
        RefreshSlots();
    }

    public override void OnDeactivate()
    {
        _slotThumbBinder.DisposeAll();
        _pickThumbBinder.DisposeAll();
        base.OnDeactivate();
        if (_dirty && !GameRoot.IsQuitting)
            VtrEventManager.FastDispatchEvent<ArmyWeaponLoadoutChangedEvent>();
    }

    private static TextBlock Label(Control row, string name) => row.Part<TextBlock>(name);

    private static string RankText(WeaponInfo? weapon) => weapon is null ? "" : Loadouts.FormatRankRange(weapon);

    /// <summary>
    /// Searches the whole catalog rather than the available weapons, so a preset can still name a
    /// weapon that is no longer available.
    /// </summary>
    private WeaponInfo? WeaponOf(ArmyWeaponPreset? preset, int slot) => Loadouts.FindWeapon(preset?.GetSlotGuid(slot) ?? "", _catalog);

    /// <summary>Makes a row. Its binder must set the tag to the index of the item, for the click.</summary>
    private Control MakeRow(string template, Action<int> onClick)
    {
        Control row = RootUI.GetTemplate(template)!.Clone();
        // The tag is read at the time of the click, so a row that was bound again reports its
        // present item, not its first one.
        UDocUIUtil.OnClick(row, () => onClick((int)row.Tag!));
        return row;
    }

    private void BindPresetItem(Control row, int index)
    {
        ArmyWeaponPreset preset = _presets[index];
        bool isAvailable = Loadouts.IsPresetAvailable(preset, _available);
        row.Tag = index;
        row.Classes.Set(SelectedClass, preset.guid == _current?.guid);
        Label(row, "preset-name").Text = preset.GetDisplayName();
        // An empty slot keeps its place in the text: with two slots and only the first filled, the
        // line reads "Rifle / --". It is hidden when the warning takes its place.
        Label(row, "preset-weapons").Text = string.Join(" / ", Enumerable.Range(0, Loadouts.SlotCount).Select(slot => WeaponOf(preset, slot)?.GetDisplayName() ?? Nothing));
        UDocUIUtil.SetVisible(Label(row, "preset-weapons"), isAvailable);
        UDocUIUtil.SetVisible(Label(row, "preset-warning"), !isAvailable);
    }

    private void BindWeaponCard(Control row, int index)
    {
        WeaponInfo weapon = _pickable[index];
        row.Tag = index;
        row.Classes.Set(SelectedClass, IsSlotWeapon(weapon));
        Label(row, "card-name").Text = weapon.GetDisplayName();
        Label(row, "card-type").Text = ArmyWeaponXmlCtrl.TypeText(weapon);
        Label(row, "card-rank").Text = RankText(weapon);
        _pickThumbBinder.Load(UDocUIUtil.FindElement<Icon>(row, "card-icon"), weapon, index);
    }

    /// <summary>
    /// Looks at the active slot alone, so a weapon carried in the other slot is not highlighted.
    /// Without a current preset there is no guid to match.
    /// </summary>
    private bool IsSlotWeapon(WeaponInfo weapon) => weapon.GetLoadGUID() == _current?.GetSlotGuid(_activeSlot);

    private void ReloadPresets()
    {
        (_presets, _current) = (Loadouts.GetPresets(), Loadouts.GetCurrentPreset(SoldierGuid));
        // Must be read before ShowRows changes the count. The list scrolls to the current preset
        // only if the number of presets differs, say from 3 to 4, so a click on a visible preset
        // does not move the list.
        bool isOther = view.PresetList.ItemCount != _presets.Count;
        view.PresetList.ShowRows(_presets.Count);
        if (isOther)
            view.PresetList.ScrollIntoView(_presets.FindIndex(preset => preset.guid == _current?.guid));
        // The last remaining preset cannot be deleted.
        view.DeletePresetButton.IsEnabled = _presets.Count > 1;
    }

    private void RefreshSlots()
    {
        foreach ((int slot, SlotCard card) in _slots.Index())
        {
            WeaponInfo? weapon = WeaponOf(_current, slot);
            card.Root.Classes.Set(SelectedClass, slot == _activeSlot);
            (card.Name.Text, card.Type.Text, card.Rank.Text) = (weapon?.GetDisplayName() ?? Nothing, ArmyWeaponXmlCtrl.TypeText(weapon), RankText(weapon));
            UDocUIUtil.SetVisible(card.Warning, !Loadouts.IsWeaponAvailable(_current?.GetSlotGuid(slot) ?? "", _available));
            _slotThumbBinder.Load(card.Icon, weapon, slot);
        }

        RefreshDetail(WeaponOf(_current, _activeSlot));
        // The order of the weapons is unchanged, so rebinding is enough to move the highlight, and
        // the list is not sent back to its top.
        view.WeaponPickList.RefreshRows();
    }

    private void RefreshDetail(WeaponInfo? weapon) => (view.DetailTypeValue.Text, view.DetailRofValue.Text, view.DetailMagValue.Text, view.DetailRankValue.Text) = weapon is null
        ? (Nothing, Nothing, Nothing, Nothing)
        : (ArmyWeaponXmlCtrl.TypeText(weapon), $"{weapon.weaponProperty.rateOfFire} rpm", $"{weapon.weaponProperty.magazineSize}", RankText(weapon));

    /// <summary>Lists the available weapons. Weapons made for the selected slot come first, but the slot accepts any weapon.</summary>
    private void RefreshPickList()
    {
        // False sorts before true, and the comparison is false for a match. With the secondary
        // slot active, a secondary weapon gives true != true, so false, and comes first; any other
        // gives false != true and follows. OrderBy is stable, so each group keeps its order.
        _pickable = [.. _available.OrderBy(weapon => weapon.weaponType == EWeaponType.SECONDARY != (_activeSlot == Loadouts.SecondarySlot))];
        view.WeaponPickList.ShowRows(_pickable.Count, fromTop: true);
    }

    /// <summary>
    /// The presets are fetched before the slots are drawn, since the slots read the current preset
    /// that the reload sets.
    /// </summary>
    private void ShowChange()
    {
        _dirty = true;
        ReloadPresets();
        RefreshSlots();
    }

    private void SelectPreset(string presetGuid)
    {
        Loadouts.SetCurrentPreset(SoldierGuid, presetGuid);
        ShowChange();
    }

    private void OnPresetClicked(int index)
    {
        // A click on the current preset does nothing, so it does not mark the screen dirty either.
        if (_presets[index].guid != _current?.guid)
            SelectPreset(_presets[index].guid);
    }

    private void OnSlotClicked(int slot)
    {
        if (slot == _activeSlot)
            return;

        // Set before both refreshes, which read it for the sort order, the highlight and the
        // details.
        _activeSlot = slot;
        RefreshPickList();
        RefreshSlots();
    }

    private void OnWeaponClicked(int index)
    {
        // Picking the weapon already in the slot is no change and must not cause an event on
        // closing.
        if (_current is null || IsSlotWeapon(_pickable[index]))
            return;

        Loadouts.SetPresetWeapon(_current.guid, _activeSlot, _pickable[index]);
        ShowChange();
    }

    /// <summary>
    /// An empty input gets a default name with a number that FreeNumber finds from the names in
    /// use. The new preset is selected at once, which also marks the screen dirty.
    /// </summary>
    private void AddPreset() => AskForName("", name =>
        SelectPreset(Loadouts.CreatePreset(name.Length > 0 ? name : NameOf(CampaignDocumentUtility.FreeNumber(_presets.Select(static preset => preset.GetDisplayName()), NameOf)), _current).guid));

    private static string NameOf(int number) => $"{LocalizationManager.Get("NewPreset")} {number}";

    /// <summary>
    /// The preset is captured before the dialog opens, so the name goes to the one the player chose
    /// even if the current preset changes meanwhile. A blank input keeps the old name. The slot
    /// cards don't show the preset's name, so reloading the list suffices.
    /// </summary>
    private void RenamePreset()
    {
        if (_current is not { } preset)
            return;

        AskForName(preset.GetDisplayName(), name =>
        {
            if (name.Length == 0)
                return;
            Loadouts.RenamePreset(preset.guid, name);
            ReloadPresets();
        });
    }

    private void DeletePreset()
    {
        if (_current is not { } preset)
            return;

        GameDialog.Ask(LocalizationManager.Format("ConfirmDeletePreset", preset.GetDisplayName()), () =>
        {
            // A refused deletion returns false and leaves the screen as it was.
            if (Loadouts.DeletePreset(preset.guid))
                ShowChange();
        }, AliveToken);
    }

    /// <param name="before">Initial text of the input field.</param>
    /// <param name="onNamed">Not called if the player gives up, or the screen has closed meanwhile.</param>
    private void AskForName(string before, Action<string> onNamed)
    {
        // Taken before the dialog opens, so the callback tests the life of the screen that asked.
        CancellationToken alive = AliveToken;
        GameDialog.ShowInput(LocalizationManager.Get("PresetName"), name =>
        {
            // Null means that the player gave up. Trimming turns an input of blanks only into an
            // empty name, which the callers handle themselves.
            if (name is not null && !alive.IsCancellationRequested)
                onNamed(name.Trim());
        }, before);
    }

    private sealed record SlotCard(Control Root, Icon Icon, TextBlock Name, TextBlock Type, TextBlock Rank, TextBlock Warning);
}
