/*
 * Builds the cards of one gun's shells and keeps changes to their numbers of rounds within the
 * gun's rack. The constructor creates a card per shell, places the cards in the player's order and
 * registers them with the owner. From then on the sliders lead to SetCount and the arrows to Move,
 * which write to the loadout and refresh the controls that depend on it. Cards, counts and
 * capacities are indexed by the shell's place in the gun's list, and _displayList translates a
 * place on screen into that index.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Slot = Vantrel.Core.CommonData.AmmunitionConfigure.AmmunitionSlotInfo;

namespace Vantrel.Core;

/// <summary>The shells of one gun, and the rack space that they share.</summary>
internal sealed class WeaponGroupView
{
    private readonly TankFireParameter _gun;

    /// <summary>The gun's loadout. This is the profile's own object, so every change takes effect at once.</summary>
    private readonly Slot _slot;
    private readonly Panel _belt;
    private readonly TextBlock _loadLabel;

    /// <summary>The elements of each shell's card, in the order of the gun's list of shells.</summary>
    private readonly CardParts[] _cards;

    /// <summary>Indices of the shells, in the player's order.</summary>
    private readonly List<int> _displayList;

    public WeaponGroupView(AmmunitionBeltComponent owner, AmmunitionXmlCtrl screen, Panel parent, string key, TankFireParameter gun, Slot slot)
    {
        _gun = gun;
        _slot = slot;
        _displayList = [.. AmmunitionUtil.ResolveDisplayOrder(gun, slot)];
        Control group = screen.GetTemplate("tpl-belt-group")!.CloneInto(parent);
        _belt = group.Part<Panel>("group-belt");
        _loadLabel = group.Part<TextBlock>("group-load");
        group.Part<TextBlock>("group-title").Text = string.Join(" / ", gun.bulletData.Select(static shell => shell.GetActualBullet(0).GetBulletName()).Distinct());

        TemplateSlot template = screen.GetTemplate("tpl-bullet-card")!;
        // The cards are created in the gun's order, so that _cards[i] belongs to bulletData[i];
        // the loop below then adds them in display order.
        _cards = [.. gun.bulletData.Select((_, i) => Create(template, i))];
        foreach (int i in _displayList)
        {
            _belt.Children.Add(_cards[i].Root);
            owner.AddCard(new BulletCard(key, i, _cards[i].Root, gun.bulletData[i].GetActualBullet(0)));
        }

        RefreshLoad();
        RefreshMoveButtons();
    }

    /// <summary>
    /// Rack space left for all shells together: 40 places with 25 and 10 rounds leave 5. It is
    /// negative if the loadout holds more than the rack.
    /// </summary>
    private int Free => _gun.AmmoCount - _slot.bulletArray.Sum();

    private int CapacityOf(int shell) => _gun.bulletData[shell].GetMaxCapability(_gun.AmmoCount);

    private CardParts Create(TemplateSlot template, int index)
    {
        Control root = template.Clone();
        WriteShell(root, _gun.bulletData[index].GetActualBullet(0));
        var card = new CardParts(
            root, root.Part<SliderField>("card-slider"), root.Part<TextBlock>("card-count"), root.Part<Bar>("card-potential-bar"),
            root.Part<Button>("card-move-up"), root.Part<Button>("card-move-down"));
        card.Slider.Maximum = _gun.AmmoCount;
        card.Slider.SetQuietly(Math.Min(_slot.bulletArray[index], CapacityOf(index)));
        card.Slider.Changed += value => SetCount(index, (int)MathF.Round(value));
        card.Count.Text = CountText(index);
        root.Part<Control>("card-move-col").IsVisible = _gun.bulletData.Count > 1;
        // The captured index names the shell, not its place, so it stays right after cards have
        // been moved.
        card.Up.Click += (_, _) => Move(index, -1);
        card.Down.Click += (_, _) => Move(index, 1);
        return card;
    }

    /// <summary>
    /// Fills a freshly cloned card. The type class is added without removing the other one, so a
    /// card reused for a different kind of shell would carry both.
    /// </summary>
    public static void WriteShell(Control root, BulletData shell)
    {
        void Write(string name, string text) => root.Part<TextBlock>(name).Text = text;

        root.Part<Icon>("card-icon").Sprite = UiSprite.Of(shell.GetBulletIcon());
        Write("card-name", shell.GetBulletName());
        Write("card-type", shell.GetWarheadLocalizedName());
        Write("card-caliber", ShellTexts.WithUnit(shell.caliber, "mm"));
        Write("card-stat-mass", ShellTexts.WithUnit(shell.moduleData.mass, "kg"));
        Write("card-stat-tnt", $"TNT {ShellTexts.Number(shell.moduleData.explosiveMassEqualTNT)}{LocalizationManager.Get("g")}");
        root.Part<TextBlock>("card-type").Classes.Add(shell.IsDemarrePeneration() ? "am-type-kinetic" : "am-type-chemical");
        root.Part<Control>("card-kind").IsVisible = !GameDataManager.isSupervisedVersion;
        root.Part<Control>("card-vt-badge").IsVisible = shell is IVariableTimeType;
        ((Control)root.Part<Control>("card-stat-mass").Parent!).IsVisible = AmmunitionXmlCtrl.vehicleInfo?.IsSupportModuleMode() ?? false;
        Write("card-stat-pen", ShellTexts.Range(shell.GetPenetrationRange(null, 0)));
        Write("card-stat-dmg", ShellTexts.Range(shell.GetDamageRange(null, 0)));
        Write("card-stat-vel", ShellTexts.WithUnit(shell.velocity, "m/s"));
    }

    private string CountText(int shell) => $"×{_slot.bulletArray[shell]}";

    /// <summary>Sets the number of rounds of a shell, as far as they fit.</summary>
    private void SetCount(int shell, int count)
    {
        // The shell's own rounds count as available: with 40 places and 25 and 10 loaded, the
        // second shell can rise to 10 + 5 = 15, or to its capacity if that is lower.
        int max = Math.Min(CapacityOf(shell), _slot.bulletArray[shell] + Free);
        // An overfull rack can make max negative, and Math.Clamp throws when its upper bound is
        // below the lower one, hence the inner Math.Max.
        _slot.bulletArray[shell] = Math.Clamp(count, 0, Math.Max(0, max));
        _cards[shell].Count.Text = CountText(shell);
        _cards[shell].Slider.SetQuietly(_slot.bulletArray[shell]);
        RefreshLoad();
    }

    private void Move(int shell, int step)
    {
        // Finds the shell's place, as the step counts places: in the order 2, 0, 1, moving shell 0
        // by -1 gives 0, 2, 1.
        int from = _displayList.IndexOf(shell), to = from + step;
        if (to < 0 || to >= _displayList.Count)
            return;

        (_displayList[from], _displayList[to]) = (_displayList[to], _displayList[from]);
        _belt.Children.Clear();
        _belt.Children.AddRange(_displayList.Select(i => _cards[i].Root));
        _slot.bulletOrder = [.. _displayList.Select(i => _gun.bulletData[i].Name)];
        RefreshMoveButtons();
    }

    /// <summary>Updates the number of loaded rounds, and on each card the bar that shows how many rounds of its shell would fit.</summary>
    private void RefreshLoad()
    {
        _loadLabel.Text = $"{_slot.bulletArray.Sum()} / {_gun.AmmoCount}";
        // A change to one shell alters the free space for the others, so the loop covers each
        // card. The bar shows a share of the rack: 15 of 40 gives 0.375. A gun without rack space
        // gives 0 instead of a division by zero.
        for (int i = 0; i < _cards.Length; i++)
            _cards[i].Potential.Value = _gun.AmmoCount < 1 ? 0 : (double)Math.Min(CapacityOf(i), _slot.bulletArray[i] + Free) / _gun.AmmoCount;
    }

    private void RefreshMoveButtons()
    {
        for (int index = 0; index < _displayList.Count; index++)
        {
            _cards[_displayList[index]].Up.IsEnabled = index > 0;
            _cards[_displayList[index]].Down.IsEnabled = index < _displayList.Count - 1;
        }
    }

    private sealed record CardParts(Control Root, SliderField Slider, TextBlock Count, Bar Potential, Button Up, Button Down);
}
