/*
 * Repeats the work of the garage with `OtherHands`, once as touch and once as gamepad, and checks
 * that each step has the effect a mouse would have. One test walks through camera, vehicle lists,
 * crew, profile, mods and showcase up to the pick before a battle; the other inspects armour and
 * applies paint and a decal. The private steps share one running game and the field `_hands`, so a
 * step must leave the garage in a state from which the next can start. `Open`, `TapAndExpect` and
 * `NearestToMiddle` contain the waiting that taps need.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.RPNCore;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.Garage.GarageVisit;

namespace Vantrel.Tests.UI.Garage;

/// <summary>The garage, its lists, crew and mods for a player who has only fingers, or only a gamepad.</summary>
public sealed class WithoutMouseTests : IDisposable
{
    private readonly OwnHome _home = new();
    private readonly HeadlessGame _game;
    /// <summary>
    /// Set at the start of each test, because the kind of input is a parameter of the test and
    /// unknown to the constructor. The helpers below need it.
    /// </summary>
    private OtherHands _hands = null!;

    public WithoutMouseTests() => _game = Begin();

    private GaragePanel_ViewBinding Garage => _game.View<GaragePanel_ViewBinding>();

    /// <summary>A position on the screen where no panel covers the vehicle.</summary>
    private Vector2 Free => _game.MiddleOf(Garage.DefaultBar);

    public void Dispose()
    {
        // The game ends first, while the home created before it still exists.
        _game.Dispose();
        _home.Dispose();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Everything_can_be_reached(bool isTouch)
    {
        _hands = new OtherHands(_game, isTouch);
        _game.Show("panther_g");
        _hands.PickUp();

        UseTheCamera();
        ChooseVehicles();
        FitAndMan();
        UseProfileAndMods();
        UseTheShowcase();
        // Comes last because it leaves the garage for a battle, and nothing here leads back.
        PickForBattle();
        Assert.Empty(_game.Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Armour_is_asked_and_paint_and_decals_are_put_on(bool isTouch)
    {
        _hands = new OtherHands(_game, isTouch);
        BaseInitSystem tank = _game.Show("panther_g");
        Camera eye = GarageManager.Instance.GetBaseCamera()!;
        _hands.PickUp();

        ArmorPanel_ViewBinding armour = Open<ArmorPanel_ViewBinding>(GarageWork.MenuEntry("inspect_armor"), UDocUIEnum.ARMOR_PANEL);
        _hands.Tap(OnTank(0));
        Assert.True(armour.ArmorListPanel.IsVisible);
        _hands.Tap(armour.CloseButton);

        CamouflagePanel_ViewBinding paint = Open<CamouflagePanel_ViewBinding>(GarageWork.MenuEntry("camouflage"), UDocUIEnum.CAMOUFLAGE_PANEL);
        _hands.Tap(paint.CamoGrid.Tagged("Splinter"));
        // The button can lie outside the visible part of the panel, where a tap would not reach
        // it.
        paint.PatternBlackButton.BringIntoView();
        _hands.Tap(paint.PatternBlackButton);
        _hands.Tap(paint.root.Part<Control>("color-picker-sv-box"));
        _hands.Tap(paint.root.Part<Control>("color-picker-confirm-btn"));
        // One colour was confirmed for one part of the pattern, so the vehicle's data must hold
        // exactly one.
        Assert.Single(tank.vehicleCamoData!.camoMaskColors);
        _hands.Tap(paint.CloseButton);

        DecalPanel_ViewBinding decals = Open<DecalPanel_ViewBinding>(GarageWork.MenuEntry("decal"), UDocUIEnum.DECAL_PANEL);
        Assert.True(GameModeManager.Instance.TryGetGameMode(out DecalGameMode? editor));
        _hands.Tap(decals.DecalList.Part<Panel>("group-body").Children[0]);
        SceneObject? decal = null;
        // The decal appears some frames after the tap on its entry, so the test waits until the
        // editor can hand out number 0.
        _game.RunUntil(() => editor.TryGetInstanceObject(0, out decal), atMostSeconds: 5);
        _hands.Tap(OnTank(1.2f));
        // Both points are in screen pixels. The decal must have moved to within 10 pixels of the
        // tap.
        Assert.InRange(Vector2.Distance(OnTank(1.2f), eye.WorldToScreen(decal!.Transform.Position).AsVector2()), 0, 10);
        Assert.Empty(_game.Errors);

        // Takes a point 1.4 above the tank's origin and `forward` ahead of it, turns it with the
        // hull and projects it to the screen. It is computed at each call, so it follows the
        // camera.
        Vector2 OnTank(float forward) => eye.WorldToScreen(tank.GetPosition() + Vector3.Transform(new Vector3(0, 1.4f, forward), tank.GetRotation())).AsVector2();
    }

    private void UseTheCamera()
    {
        RPNGarageCamera camera = Scene.Collect<RPNGarageCamera>().Single();
        (float yaw, float fov, int taps) = (camera.x, camera.targetFov, 0);
        VtrEventManager.AddListener<GarageTouchRayEvent>(Count);
        _hands.Drag(Free, Free + new Vector2(200, 0));
        // A drag turns the camera by more than 20, and must not also count as a tap on the
        // vehicle.
        Assert.Equal((true, 0), (camera.x > yaw + 20, taps));
        _hands.Tap(Free);
        Assert.Equal(1, taps);
        _hands.ZoomIn(Free);
        // A smaller field of view is a closer picture.
        Assert.True(camera.targetFov < fov - 5);

        _hands.Tap(Garage.ShowcaseButton);
        _game.Run(1.1f);
        // The count is still 1: the tap on the button hid the bar without reaching the vehicle
        // behind it.
        Assert.Equal((false, 1), (Garage.DefaultBar.IsVisible, taps));
        // The listener is registered with a static manager, so it is taken off here. The next tap
        // only has to bring the bar back, and is not counted.
        VtrEventManager.RemoveListener<GarageTouchRayEvent>(Count);
        _hands.Tap(Free);
        Assert.True(Garage.DefaultBar.IsVisible);

        void Count(GarageTouchRayEvent tap) => taps++;
    }

    private void ChooseVehicles()
    {
        // Scrolling a list selects nothing in it.
        BaseInitSystem before = GarageWork.Vehicle;
        // Starts from the beginning of the strip, so that the offset reached shows the scrolling
        // alone.
        Garage.VehicleScroll.Offset = default;
        _hands.Scroll(Garage.VehicleScroll, new Vector2(-300, 0));
        Assert.True(Garage.VehicleScroll.Offset.X > 100);
        Assert.Same(before, GarageWork.Vehicle);
        // Of the vehicles not on show, takes the card horizontally nearest to the middle of the
        // bar, since cards further along may be off the screen.
        TextBlock card = Labels(Garage.VehicleGrid).Where(label => label.Text != Garage.VehicleNameLabel.Text).MinBy(label => MathF.Abs(_game.MiddleOf(label).X - Free.X))!;
        TapAndExpect(card);

        _hands.Tap(Garage.VehicleListButton);
        TapAndExpect(NearestToMiddle(Garage.VehicleListHost));
        _hands.Tap(Garage.VehicleListHost.Part<Button>("close-btn"));
        Assert.Empty(Garage.VehicleListHost.Children);

        TechTreePanel_ViewBinding tree = Open<TechTreePanel_ViewBinding>(Garage.TechTreeButton, UDocUIEnum.TECH_TREE_PANEL);
        _hands.Tap(tree.NationBar.Children[0]);
        _hands.Scroll(tree.TreeList, new Vector2(0, 300));
        // The list may itself be the scroll viewer or contain one; `includeSelf` covers both.
        Assert.True(tree.TreeList.FindDescendantOfType<ScrollViewer>(includeSelf: true)!.Offset.Y > 100);
        TapAndExpect(NearestToMiddle(tree.TreeList));
        // Choosing a vehicle in the tree also closes the tree.
        Assert.False(BattleSteps.IsShown(UDocUIEnum.TECH_TREE_PANEL));

        // The lists have changed the vehicle on show, and the rank checked below is the panther's.
        _game.Show("panther_g");
        _hands.Tap(Garage.VehicleOverrideButton);
        _hands.Tap(Garage.RankOverrideToggle);
        _hands.Tap(Garage.RankOverrideField);
        _game.Run(0.2f);
        int rank = TestField.Info("panther_g").GetRank();
        // Containers count from zero and ranks from one, so `rank - 2` is the next lower rank:
        // from rank 5, index 3 is rank 4. The vehicle's rank must be at least 2.
        _hands.Tap(Garage.RankOverrideField.ContainerFromIndex(rank - 2)!);
        _hands.Tap(Garage.OverrideDialogCloseButton);
        Assert.Equal((rank - 1, false), (TestField.Info("panther_g").GetRank(), Garage.OverrideDialog.IsVisible));
    }

    private void FitAndMan()
    {
        EquipmentPanel_ViewBinding equipment = Open<EquipmentPanel_ViewBinding>(GarageWork.MenuEntry("equipment"), UDocUIEnum.EQUIPMENT_PANEL);
        _hands.Tap(equipment.CardContainer.Children[0]);
        // One item fitted, of three places.
        Assert.Equal("1 / 3", equipment.CountLabel.Text);
        _hands.Tap(equipment.CloseButton);

        CrewPanel_ViewBinding crew = Open<CrewPanel_ViewBinding>(Garage.CrewBar, UDocUIEnum.CREW_PANEL);
        _hands.Tap(Labels(crew.CrewList, "crew-name").Single(static label => label.Text == "Amira Haddad"));
        _hands.Tap(crew.DetailSkillsGrid.Children[0]);
        // A tap on a skill slot opens the choice of skills, from which the first is taken before
        // the crew member is assigned.
        Assert.True(crew.SkillOverlay.IsVisible);
        _hands.Tap(crew.SkillList.Children[0]);
        _hands.Tap(crew.EquipButton);
        Assert.Equal("Amira Haddad", Garage.CrewNameLabel.Text);
    }

    private void UseProfileAndMods()
    {
        AvatarPanel_ViewBinding profile = Open<AvatarPanel_ViewBinding>(Garage.ProfileButton, UDocUIEnum.AVATAR_PANEL);
        _hands.Tap(profile.FlagTabButton);
        _hands.Tap(profile.FlagGrid.Tagged("flag-ru"));
        Assert.Equal("Russia", profile.FlagNameLabel.Text);
        _hands.Tap(profile.CloseButton);

        // Opened through the manager and not by a tap; the input under test begins with the list
        // of packages.
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB);
        _game.Run(0.3f);
        ModHub_ViewBinding hub = _game.View<ModHub_ViewBinding>();
        TextBlock package = Labels(hub.ModList, "mod-item-name").First();
        _hands.Tap(package);
        Assert.Equal(package.Text, hub.ModNameLabel.Text);
        _hands.Tap(hub.CloseButton);
        Assert.False(BattleSteps.IsShown(UDocUIEnum.MOD_HUB));
    }

    private void UseTheShowcase()
    {
        CrewPanel_ViewBinding crew = Open<CrewPanel_ViewBinding>(Garage.CrewBar, UDocUIEnum.CREW_PANEL);
        _hands.Tap(Labels(crew.CrewList, "crew-name").Single(static label => label.Text == "Jonas Falk"));
        _hands.Tap(crew.ShowcaseButton);
        // The pattern fails on null, so the wait covers a missing root, a missing character and
        // one not yet initialized, as well as the loading screen.
        _game.RunUntil(() => Scene.Find("AvatarRoot")?.GetBelow<CharacterMonoComponent>() is { isInitialized: true } && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 20);
        _game.Run(0.5f);
        var view = (CharacterShowcasePanel_UIViewResource)_game.Screen<CharacterShowcaseUICtrl>().ViewResource;
        _hands.Drag(_game.MiddleOf(view.touch), _game.MiddleOf(view.touch) + new Vector2(200, 0));
        // The drag of 200 pixels to the right turns the figure by about -50 degrees, a quarter of
        // a degree per pixel.
        Assert.InRange(Turn.Angles(Scene.Find("AvatarRoot")!.Transform.Rotation).Y, -55, -45);
        _hands.Tap(view.close);
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        // The garage loads its vehicle again on the return, and the next step needs it complete.
        WaitForVehicle(_game);
    }

    private void PickForBattle()
    {
        BattleSteps.Choose("nvn", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        _game.OpenForm(new NvsNGameMode());
        _game.Confirm();
        _game.RunUntil(() => !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 10);
        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        _game.Run(0.3f);
        // The name to avoid is the one on the pick panel. Without this argument the helper would
        // compare with the garage's label.
        TextBlock card = NearestToMiddle(pick.VPCardList, pick.VPVehicleNameLabel.Text);
        _hands.Tap(card);
        Assert.Equal(card.Text, pick.VPVehicleNameLabel.Text);
        Control zone = pick.VPMap.GetVisualDescendants().OfType<Control>().Last(static part => part.Classes.Contains("mm-spawn"));
        _hands.Tap(zone);
        // Searches the map again instead of using `zone`, so the check also holds if the map has
        // replaced its marks after the tap.
        Assert.Contains("mm-spawn-selected", pick.VPMap.GetVisualDescendants().OfType<Control>().Last(static part => part.Classes.Contains("mm-spawn")).Classes);
        _hands.Tap(pick.VPConfirmButton);
        Assert.False(BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));
    }

    /// <summary>
    /// Picks the label closest to the middle of the list, where it is least likely to be cut off or
    /// covered. It skips `except`, or the vehicle shown in the garage if that is null, because
    /// tapping the current vehicle would prove nothing. `MinBy` gives null if no other label
    /// exists.
    /// </summary>
    private TextBlock NearestToMiddle(Control list, string? except = null)
    {
        except ??= Garage.VehicleNameLabel.Text;
        // Lets the layout settle, since the positions are measured next.
        _game.Run(0.1f);
        return Labels(list).Where(label => label.Text != except).MinBy(label => Vector2.Distance(_game.MiddleOf(label), _game.MiddleOf(list)))!;
    }

    private void TapAndExpect(TextBlock vehicle)
    {
        // Read before the tap, because the list may rebuild or reuse the label afterwards.
        string? name = vehicle.Text;
        _hands.Tap(vehicle);
        WaitForVehicle(_game);
        _game.Run(0.5f);
        Assert.Equal(name, Garage.VehicleNameLabel.Text);
    }

    /// <summary>
    /// Taps the button, waits until the screen is shown and gives it a moment for its layout, so
    /// that callers can tap its controls at once.
    /// </summary>
    private T Open<T>(Control button, UDocUIEnum screen) where T : UdocUIViewResource
    {
        _hands.Tap(button);
        _game.RunUntil(() => BattleSteps.IsShown(screen), atMostSeconds: 10);
        _game.Run(0.1f);
        return _game.View<T>();
    }
}
