/*
 * Plays through the inspector of the vehicle workshop the way a player does, with clicks, keys and
 * drags, and then reads the vehicle's data to see what was stored. The constructor enters the
 * workshop and mounts a turret on a hull and a gun on the turret; the tests work on these three
 * parts. A test picks a part or something inside it, finds rows and buttons by their text keys,
 * and changes them through Type, Paste and Undo. Changes can start a rebuild of the vehicle, so
 * the helpers let time pass or wait until the mode is no longer busy.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.UI.Workshop;

/// <summary>The inspector of the vehicle workshop.</summary>
public sealed class InspectorTests : IDisposable
{
    private readonly PartsHome _home = new();
    private readonly VehicleDIYGameMode _mode;
    /// <summary>
    /// Mounted in the constructor. The tests go on reading their values through these objects after
    /// changes and undo.
    /// </summary>
    private readonly DIYUserDefined.Rule _turret, _gun;
    /// <summary>
    /// A test that provokes an error puts its message here. Dispose compares the whole list, so a
    /// missing error fails as well as an unexpected one.
    /// </summary>
    private string[] _expectedErrors = [];

    public InspectorTests()
    {
        CommonDataManager.Instance.SetPropertyValue(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.BackgroundMap, "proving-ground");
        _mode = _home.Enter();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_WORKSHOP_UI), atMostSeconds: 10);
        // The inner call runs first: the hull is equipped, and its id is the parent of the turret.
        // The gun then gets the turret's id in the same way.
        string turret = _home.Equip(Part("Panther G", DIYDataEnum.Turret), _home.Equip(Part("T-34-85", DIYDataEnum.Hull)));
        _gun = _mode.GetRule(_home.Equip(Part("Tiger E", DIYDataEnum.Gun), turret))!;
        _turret = _mode.GetRule(turret)!;
    }

    private static VehicleWorkshopMainWindow_ViewBinding View => PlayerHands.OpenView<VehicleWorkshopMainWindow_ViewBinding>();
    private static GameDialog_ViewBinding Dialog => PlayerHands.OpenView<GameDialog_ViewBinding>();
    private HeadlessGame Game => _home.Game;

    public void Dispose()
    {
        // The errors are copied while the game still exists, and compared after it is disposed of,
        // so a failed comparison cannot skip the cleanup.
        string[] errors = [.. Game.Errors];
        _home.Dispose();
        Assert.Equal(_expectedErrors, errors);
    }

    [Fact]
    public void A_value_is_switched_on_typed_dragged_and_reset()
    {
        Pick(_turret);
        Panel row = Row("maxTurretAngle");
        Game.ScrollAndClick(row.Part<Toggle>("row-enable"));
        // The angle has a lower limit of 0, so -20 is stored as 0 and not refused.
        Type(row, "-20");
        Assert.Equal(0, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
        // A comma is accepted as the decimal sign.
        Type(row, "90,5");
        Assert.Equal(90.5f, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
        // Text that is no number leaves the value alone, and the field shows the last valid one
        // again. Escape does the same for a number that has not been confirmed.
        Type(row, "wide");
        Assert.Equal("90.500", row.Part<TextField>("row-field").Value);
        Type(row, "30", Key.Escape);
        Assert.Equal("90.500", row.Part<TextField>("row-field").Value);
        Assert.Equal(90.5f, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());

        // A whole drag is one step of the history.
        Vector2 grip = Game.MiddleOf(row.Part<Control>("row-label"));
        Game.Drag(grip, grip + new Vector2(60, 0));
        Assert.InRange(Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue(), 90.6f, 100);
        Undo();
        Assert.Equal(90.5f, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
        // The row is looked up again, which also works if the form has been rebuilt since.
        Assert.Equal("90.500", Row("maxTurretAngle").Part<TextField>("row-field").Value);

        Game.ScrollAndClick(Row("maxTurretAngle").Part<Button>("row-reset"));
        DIYUserCustomizeTurretProperty values = Values<DIYUserCustomizeTurretProperty>(_turret);
        // Resetting also switches the value off, and its default of 180 applies. With nothing left
        // to reset, the button disappears.
        Assert.Equal((false, 180), (values.maxTurretAngle.isEnabled, values.maxTurretAngle.GetValue()));
        Assert.False(Game.IsSeen(Row("maxTurretAngle").Part<Button>("row-reset")));

        // Switched off, the value is the default again.
        Game.ScrollAndClick(Row("maxTurretAngle").Part<Toggle>("row-enable"));
        Type(Row("maxTurretAngle"), "40");
        Game.ScrollAndClick(Row("maxTurretAngle").Part<Toggle>("row-enable"));
        Game.RunUntil(() => Row("maxTurretAngle").Part<TextField>("row-field").Value == "180.000", atMostSeconds: 5);
        Assert.Equal(180, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
    }

    [Fact]
    public void Copied_values_fit_only_parts_of_their_kind()
    {
        Pick(_turret);
        Game.ScrollAndClick(Row("maxTurretAngle").Part<Toggle>("row-enable"));
        Type(Row("maxTurretAngle"), "70");
        Game.ScrollAndClick(Button("CopyProperty"));
        Assert.Contains(nameof(DIYUserCustomizeTurretProperty), Game.Host.Service<DisplayService>().Display.Clipboard);
        Pick(_gun);
        Paste();
        // The refused paste must not even create a set of values for the gun, which still counts
        // as untouched.
        Assert.False(_gun.GetCustomProperties<DIYUserCustomizeBaseProperty>(out _));
        Assert.Equal(LocalizationManager.Get("TypeMismatch"), Dialog.ToastLabel.Text);
        // The mismatch is logged as well as shown, and Dispose has to expect it.
        _expectedErrors = ["Type mismatch during deserialization."];

        // Values that another player has sent can be pasted from the clipboard.
        Pick(_turret);
        Game.ScrollAndClick(Button("CopyProperty"));
        // The field is emptied and the angle changed to 20, so that the 70 can only come from the
        // text pasted out of the clipboard.
        Type(Row("InputProperty"), "");
        Type(Row("maxTurretAngle"), "20");
        TextField field = Row("InputProperty").Part<TextField>("row-field");
        Game.ScrollAndClick(field);
        field.Paste();
        Game.Run(0.1f);
        Game.Press(Key.Enter);
        Paste();
        Assert.Equal(70, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
        Undo();
        Assert.Equal(20, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
    }

    [Fact]
    public void A_gun_gets_shells_of_its_own()
    {
        // The index -1 selects the list of shells, where new ones are added. An index from 0
        // selects a single shell.
        PickInside(_gun, EVehicleSubObject.Ammo, -1);
        Game.ScrollAndClick(Row("Add").Part<Button>("row-button"));
        Game.Click(Button("AddHEATBullet"));
        Assert.True(Game.IsSeen(View.AmmoCardOverlay));
        // The values of the player's own shell can be edited at once, without a switch to turn
        // them on.
        Assert.False(Game.IsSeen(Row("caliber").Part<Toggle>("row-enable")));
        Type(Row("caliber"), "88");
        Game.ScrollAndClick(Row("warhead").Part<Button>("row-next"));
        Game.ScrollAndClick(Button("CopyBullet"));
        Assert.Equal(88, Assert.IsType<HEATBulletProperty>(Assert.Single(Shells())).caliber.GetValue());

        PickInside(_gun, EVehicleSubObject.Ammo, -1);
        Game.ScrollAndClick(Row("Add").Part<Button>("row-button"));
        Game.Click(Button("PasteBullet"));
        Assert.Equal([88, 88], Shells().Select(static shell => shell.caliber.GetValue()));
        // The pasted shell must be a copy, or changing one of the two would change the other.
        Assert.NotSame(Shells()[0], Shells()[1]);

        // The gun's default shells replace the player's, after a dialog.
        PickInside(_gun, EVehicleSubObject.Ammo, -1);
        Game.ScrollAndClick(Row("Add").Part<Button>("row-button"));
        Game.Click(Button("ImportDefaultBullets"));
        Confirm();
        Assert.True(VehicleDIYSubObjects.TryGetDefaultBullets(_gun, out List<BulletData> own));
        Assert.Equal(own.Select(static shell => shell.velocity), Shells().Select(static shell => shell.velocity.GetValue()));

        // The reset buttons restore the gun's defaults.
        PickInside(_gun, EVehicleSubObject.Ammo, 0);
        Assert.False(Game.IsSeen(Row("velocity").Part<Button>("row-reset")));
        Type(Row("velocity"), "1500");
        Game.ScrollAndClick(Row("velocity").Part<Button>("row-reset"));
        Assert.Equal(own[0].velocity, Shells()[0].velocity.GetValue());
        // Three steps back undo the reset, the typed velocity and the import, which leaves the two
        // shells from before. The fourth undoes the pasted shell.
        Undo();
        Undo();
        Undo();
        Assert.Equal(2, Shells().Count);
        Undo();
        Assert.Single(Shells());
    }

    /// <summary>Only changed values are copied, and an untouched part has none. The player's own shells are copied without any switch.</summary>
    [Fact]
    public void An_autocannon_gives_another_gun_none_of_its_own_values_and_each_shell_of_its_belts()
    {
        DIYUserDefined.Rule cannon = _mode.GetRule(_home.Equip(Part("Gepard", DIYDataEnum.Gun), _turret.ruleGuid, slot: 1))!;
        Pick(cannon);
        // The path is read from the picked rule, so the cannon has to be picked before this call.
        VehicleDIYSubObjects.ImportDefaultAmmo(_mode, _mode.CurPickedRule.Get()!.FullPath, cannon.ruleGuid);
        Pick(cannon);
        Game.ScrollAndClick(Button("CopyProperty"));
        Pick(_gun);
        Paste();
        // The gun's own defaults for comparison. The cannon's reload time and fire state were
        // never changed, so pasting must not bring them along.
        var usual = (DIYUserCustomizeGunProperty)DIYDataManager.Instance.GetData(_gun.itemGuid)!.CreateDefaultProperty();
        DIYUserCustomizeGunProperty pasted = Values<DIYUserCustomizeGunProperty>(_gun);
        Assert.Equal((usual.ReloadTime.GetValue(), usual.fireState.GetValue()), (pasted.ReloadTime.GetValue(), pasted.fireState.GetValue()));

        Assert.True(VehicleDIYSubObjects.TryGetDefaultBullets(cannon, out List<BulletData> shells));
        Assert.Equal(["DM13", "DM11", "DM23"], shells.Select(static shell => shell.Name));
        // The imported shells count as the player's own and arrive in the order of the belt.
        Assert.Equal(["DM13", "DM11", "DM23"], Shells().Select(static shell => shell.name.GetValue()));
    }

    [Fact]
    public void Plates_and_crew_are_changed_inside_a_part()
    {
        DIYBaseReference model = _mode.GetBinding(_turret.ruleGuid)!.reference!;
        PickInside(_turret, EVehicleSubObject.HitBox, 0);
        Game.ScrollAndClick(Row("hitBoxArmor").Part<Toggle>("row-enable"));
        Type(Row("hitBoxArmor"), "33");
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Assert.Equal(33, Values<DIYUserCustomizeBaseProperty>(_turret).hitBoxProperties[0].armor!.GetValue());

        // The position in the model's list of modules is also the index under which the module is
        // picked and its values are stored.
        int man = Array.FindIndex(model.InternalModules, static module => module.moduleType == EInternalModuleType.Crew);
        PickInside(_turret, EVehicleSubObject.Module, man);
        // The roles can be chosen once the module's own are overridden, so this switch comes
        // before the one for the driver.
        Game.ScrollAndClick(Row("isOverrideCrewTypes").Part<Toggle>("row-enable"));
        Game.ScrollAndClick(Row("Driver").Part<Toggle>("row-enable"));
        Assert.Contains(ECrewType.Driver, Values<DIYUserCustomizeBaseProperty>(_turret).internalModuleProperties[man].overrideCrewTypes);

        // After the module is removed, the rows with its values are hidden.
        Game.ScrollAndClick(Row("HideModule").Part<Toggle>("row-enable"));
        Game.Run(0.1f);
        Assert.Empty(Rows("isOverrideCrewTypes"));
    }

    [Fact]
    public void Form_and_tree_show_things_as_they_are_after_each_change()
    {
        Pick(_gun);
        Type(Row("name"), "Old Betsy");
        Settle();
        Assert.EndsWith("/Old Betsy", View.InspectorPathLabel.Text, StringComparison.Ordinal);
        Assert.NotNull(Node("Old Betsy"));

        // Changes the kind of a module, and then removes it.
        int gunner = Array.FindIndex(_mode.GetBinding(_turret.ruleGuid)!.reference!.InternalModules, static module => module.moduleType == EInternalModuleType.Crew);
        View.HierarchyPanel.Part<TextField>("hier-search").Value = $"{gunner + 1} ";   // because its group may be collapsed
        Game.Run(0.5f);
        PickInside(_turret, EVehicleSubObject.Module, gunner);
        // The header is kept to recognise the module later: it changes with the kind and has to
        // return when the override is switched off.
        string man = HeaderOf(gunner);
        Game.ScrollAndClick(Row("isOverrideModuleType").Part<Toggle>("row-enable"));
        Game.ScrollAndClick(Row("moduleType").Part<Button>("row-next"));
        Settle();
        Assert.NotEqual(man, HeaderOf(gunner));
        // Rows for crew make no sense for another kind of module, and they come back with the old
        // one.
        Assert.Empty(Rows("isOverrideCrewTypes"));
        Assert.NotNull(Node(HeaderOf(gunner)));
        Game.ScrollAndClick(Row("isOverrideModuleType").Part<Toggle>("row-enable"));
        Settle();
        Assert.Equal(man, HeaderOf(gunner));
        Assert.Single(Rows("isOverrideCrewTypes"));
        Game.ScrollAndClick(Row("HideModule").Part<Toggle>("row-enable"));
        Settle();
        // The removed module stays in the tree, where one of the controls around its name carries
        // the class for switched-off entries.
        Assert.Contains("g-hier-node--off", Node(man)!.GetLogicalAncestors().OfType<Control>().SelectMany(static row => row.Classes));

        // Undo removes the new shell, and the inspector falls back to the list.
        PickInside(_gun, EVehicleSubObject.Ammo, -1);
        Game.ScrollAndClick(Row("Add").Part<Button>("row-button"));
        Game.Click(Button("AddHEATBullet"));
        // A new shell is opened at once, so the list with its Add row is no longer shown.
        Assert.Empty(Rows("Add"));
        Undo();
        Assert.Single(Rows("Add"));
    }

    [Fact]
    public void A_build_that_ends_while_the_player_types_leaves_his_letters()
    {
        Pick(_turret);
        Game.ScrollAndClick(Row("maxTurretAngle").Part<Toggle>("row-enable"));
        TextField field = Row("maxTurretAngle").Part<TextField>("row-field");
        Game.ScrollAndClick(field);
        field.SelectAll();
        Game.Type("4");
        // Starts a rebuild between the two digits. If its end refilled the field or took the
        // focus, the 4 would be lost and the result would not be 45.
        _mode.SetDirty();
        Settle();
        Game.Type("5");
        Game.Press(Key.Enter);
        Settle();
        Assert.Equal(45, Values<DIYUserCustomizeTurretProperty>(_turret).maxTurretAngle.GetValue());
    }

    [Fact]
    public void A_hull_changes_its_size_and_nothing_else()
    {
        // The first rule is the hull, the root of the vehicle. It has no place to be moved to, so
        // the row for the position is missing and the gizmo for it has no target.
        Pick(_mode.GetRules()[0]);
        Assert.Empty(Rows("Position"));
        Assert.Single(Rows("Scale"));
        _mode.CurGizmoType.Set(EGizmoType.Position);
        Game.Run(0.1f);
        Assert.Null(TransformGizmoManager.Instance.Target);
        _mode.CurGizmoType.Set(EGizmoType.Scale);
        Game.Run(0.1f);
        Assert.NotNull(TransformGizmoManager.Instance.Target);
    }

    [Fact]
    public void Parts_are_found_copied_and_moved_but_never_into_themselves()
    {
        Pick(_gun);
        View.InspectorSearchField.Value = LocalizationManager.Get("AmmoCount");
        Assert.Single(Rows("AmmoCount"));
        Assert.Empty(Rows("dispersion"));
        View.InspectorSearchField.Value = "no such value";
        Assert.True(Game.IsSeen(View.InspectorNoMatchLabel));
        // An empty search shows the whole form again.
        View.InspectorSearchField.Value = "";

        // A turret cannot be mounted on its own gun, but a copy of it can.
        Pick(_turret);
        Game.Click(View.CopyButton);
        // Picks slot 0 of the gun that sits on the copied turret. Cutting is not offered there,
        // but pasting is.
        _mode.PickSlot("", _gun.ruleGuid, 0);
        Game.Run(0.1f);
        Assert.False(Game.IsSeen(View.CutButton));
        Game.Click(View.PasteButton);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 20);
        // The copy brings its gun along, so three parts become five. One undo removes both.
        Assert.Equal(5, _mode.GetRules().Count);
        Undo();
        Assert.Equal(3, _mode.GetRules().Count);

        // The hull cannot be copied.
        Pick(_mode.GetRules()[0]);
        Assert.False(Game.IsSeen(View.CopyButton));
    }

    [Fact]
    public void A_gun_can_depend_on_a_module_that_the_player_has_modelled()
    {
        Pick(_gun);
        // No part of the vehicle qualifies yet, so a message appears in place of the selection.
        Game.ScrollAndClick(Row("ConnectPickedModules").Part<Button>("row-button"));
        Assert.Equal((false, LocalizationManager.Get("NoResult")), (Game.IsSeen(View.PickItemsOverlay), Dialog.ToastLabel.Text));

        DIYUserDefined.Rule part = _mode.GetRule(_home.Equip(MeshPartTests.Cube, _mode.GetRules()[0].ruleGuid))!;
        var values = (DIYUserCustomizePlyformProperty)DIYDataManager.Instance.GetData(part.itemGuid)!.CreateDefaultProperty()!;
        // A modelled part is offered to the gun once its mesh stands for an internal module.
        values.meshType.SetValue(EMeshType.InternalModule);
        part.SetCustomProperties(values);

        Pick(_gun);
        Game.ScrollAndClick(Row("ConnectPickedModules").Part<Button>("row-button"));
        Assert.Single(View.PickItemsOverlay.GetLogicalDescendants().OfType<TextBlock>(), text => text.Text == _mode.GetRuleNameWithParent(part));
        Game.Press(Key.Escape);
        Assert.False(Game.IsSeen(View.PickItemsOverlay));
    }

    [Fact]
    public void The_back_key_closes_what_is_open_before_it_leaves()
    {
        // Slot 1 of the turret is still free, so the inspector offers to equip a part there.
        _mode.PickSlot("", _turret.ruleGuid, 1);
        Game.Run(0.1f);
        Game.Click(Row("DIY_Equip").Part<Button>("row-button"));
        Assert.True(Game.IsSeen(View.EquipOverlay));
        Game.Press(Key.Escape);
        Assert.False(Game.IsSeen(View.EquipOverlay));

        Game.Click(View.FileButton);
        Assert.True(Game.IsSeen(View.root.Part<Control>("ctx-overlay")));
        Game.Press(Key.Escape);
        Assert.False(Game.IsSeen(View.root.Part<Control>("ctx-overlay")));
        // The second press has closed just the menu. Only the next one, with nothing left open,
        // asks whether to leave.
        Assert.False(Game.IsSeen(Dialog.ConfirmButton));
        Game.Press(Key.Escape);
        Game.Run(0.2f);
        Assert.True(Game.IsSeen(Dialog.ConfirmButton));
    }

    /// <summary>
    /// Read anew on each call, because changes and undo can replace the list. Throws while the gun
    /// is untouched.
    /// </summary>
    private List<BaseBulletProperty> Shells() => Values<DIYUserCustomizeGunProperty>(_gun).bulletPropertyWrapper.value;

    /// <summary>
    /// Looks up the id of a part by its kind and displayed name. Throws if there is none.
    /// </summary>
    private static string Part(string name, DIYDataEnum type) =>
        DIYDataManager.Instance.datas.First(part => part.GetDataType() == type && part.GetDisplayName() == name).itemGUID;

    /// <summary>
    /// Throws for a part without values of its own, so a change that was not stored fails here and
    /// not with a null later.
    /// </summary>
    private static T Values<T>(DIYUserDefined.Rule rule) where T : DIYUserCustomizeBaseProperty => rule.GetCustomProperties(out T? values) ? values : throw new InvalidOperationException("The part is untouched.");

    /// <param name="key">The text key of the row's label.</param>
    private static Panel Row(string key) => Assert.Single(Rows(key));

    /// <summary>
    /// Finds the visible labels with the translated text and climbs from each to the nearest panel
    /// marked as a row. Hidden rows count as missing, and the array is empty if nothing matches.
    /// </summary>
    private static Panel[] Rows(string key) =>
    [
        .. View.InspectorFields.GetLogicalDescendants().OfType<TextBlock>().Where(label => label.Name == "row-label" && label.IsEffectivelyVisible && label.Text == LocalizationManager.Get(key))
            .Select(static label => label.GetLogicalAncestors().OfType<Panel>().First(static panel => panel.Classes.Contains("g-insp-row")))
    ];

    /// <summary>The visible button with this text, in the form or a menu.</summary>
    private static Button Button(string key) => View.root.GetLogicalDescendants().OfType<Button>().Single(button => button.IsEffectivelyVisible && button.Content as string == LocalizationManager.Get(key));

    /// <summary>The entry with this name in the tree, or null.</summary>
    private static TextBlock? Node(string name) => View.HierarchyPanel.GetLogicalDescendants().OfType<TextBlock>().FirstOrDefault(label => label.Name == "hier-node-name" && label.Text == name);

    /// <summary>The form's header for the selected module, as in "3 Gunner".</summary>
    private static string HeaderOf(int module) => View.InspectorFields.GetLogicalDescendants().OfType<TextBlock>()
        .First(label => label.Name == "row-label" && label.IsEffectivelyVisible && label.Text!.StartsWith($"{module + 1} ", StringComparison.Ordinal)).Text!;

    /// <summary>Waits until the vehicle has been rebuilt after a change.</summary>
    private void Settle()
    {
        // Gives the change time to start the rebuild. Without it the mode might not be busy yet,
        // and the wait would end at once. The run after the wait lets form and tree catch up.
        Game.Run(0.1f);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Game.Run(0.1f);
    }

    private void Pick(DIYUserDefined.Rule rule)
    {
        _mode.PickInHierarchy(rule.ruleGuid);
        Game.Run(0.1f);
    }

    private void PickInside(DIYUserDefined.Rule rule, EVehicleSubObject kind, int index)
    {
        // The part has to be picked first, since its full path is taken from the current selection
        // in the next step.
        Pick(rule);
        _mode.PickSubObject(_mode.CurPickedRule.Get()!.FullPath, rule.ruleGuid, kind, index);
        Game.Run(0.1f);
    }

    private void Paste()
    {
        // Pasting over a part's values is confirmed in a dialog, so the paste takes effect only
        // after Confirm.
        Game.ScrollAndClick(Button("PasteProperty"));
        Confirm();
    }

    private void Confirm()
    {
        // The dialog may take some frames to appear, and a click before that would miss it.
        Game.RunUntil(() => Game.IsSeen(Dialog.ConfirmButton), atMostSeconds: 5);
        Game.Click(Dialog.ConfirmButton);
        Game.Run(0.2f);
    }

    /// <summary>
    /// Replaces the whole content of a row's field. Enter confirms the text, and Escape as the last
    /// key discards it.
    /// </summary>
    private void Type(Panel row, string text, Key end = Key.Enter)
    {
        TextField field = row.Part<TextField>("row-field");
        Game.ScrollAndClick(field);
        // With everything selected, the first letter or the Delete key removes the old text.
        // Delete is needed for an empty text, which types nothing.
        field.SelectAll();
        if (text.Length > 0)
            Game.Type(text);
        else
            Game.Press(Key.Delete);
        Game.Press(end);
        Game.Run(0.1f);
    }

    private void Undo()
    {
        // A step is taken back only after the running build has ended, and the build that the undo
        // starts is awaited too. Several calls in a row therefore undo one step each.
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Game.Hold(Key.LeftCtrl);
        Game.Press(Key.Z);
        Game.LetGo(Key.LeftCtrl);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Game.Run(0.1f);
    }
}
