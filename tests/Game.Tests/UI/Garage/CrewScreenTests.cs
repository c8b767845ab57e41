/*
 * Drives a headless game through the garage's equipment, commander and showcase screens and checks
 * what the views show against what the managers and the vehicles hold. The constructor begins a
 * new game for each test; the test clicks through the view bindings and lets game time pass with
 * Run or RunUntil before it reads a result. OpenEquipment and OpenCrew start from the garage
 * screen, so other screens have to be closed first. The first test replaces _game halfway, and
 * views taken from the old game must not be used after that.
 */
using System.Globalization;
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using static Vantrel.Tests.Garage.GarageVisit;

namespace Vantrel.Tests.UI.Garage;

/// <summary>Equipment, commanders and their showcase.</summary>
public sealed class CrewScreenTests : IDisposable
{
    private const string Tank = "panther_g";

    /// <summary>
    /// Created before the constructor begins the game and disposed of after it, so it spans the
    /// restart in the first test, where saved data has to reach a second game.
    /// </summary>
    private readonly OwnHome _home = new();
    private HeadlessGame _game;

    public CrewScreenTests() => _game = Begin();

    /// <summary>
    /// Looked up again at each use, so it follows _game to the new game after a restart.
    /// </summary>
    private GaragePanel_ViewBinding Garage => _game.View<GaragePanel_ViewBinding>();

    public void Dispose()
    {
        _game.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void Equipment_and_a_commanders_skill_outlast_a_restart_and_go_into_battle()
    {
        // Measured before anything is mounted, as the basis for the comparison after the restart.
        float bare = ReloadOf(_game.Show(Tank));
        EquipmentPanel_ViewBinding equipment = OpenEquipment();
        // Four cards are clicked for three slots: the count has to stop at 3 / 3, so the click
        // beyond the limit mounts nothing more.
        foreach (Control card in equipment.CardContainer.Children.Take(4))
            _game.ScrollAndClick(card);
        Assert.Equal("3 / 3", equipment.CountLabel.Text);
        // Syncing gives tiger_e the same three pieces. The click on the third slot then takes one
        // off the first tank alone, which gives the 2 and 3 counted after the restart.
        _game.Click(equipment.SyncButton);
        Pick(_game, "tiger_e");
        _game.Click(equipment.Slots.Children[2]);
        _game.Press(Key.Escape);

        AchievementManager.Instance.AddCommanderFriendship("falk", 30);
        CrewPanel_ViewBinding crew = OpenCrew("Jonas Falk");
        _game.ScrollAndClick(crew.DetailSkillsGrid.Children[0]);
        // Read before the click, because the name is looked for twice later: in the commander's
        // skill grid and among the buffs of the tank in battle.
        string skill = crew.SkillList.Children[1].Text("skill-name");
        _game.Click(crew.SkillList.Children[1]);
        Assert.Equal(skill, crew.DetailSkillsGrid.Children[0].Text("skill-name"));
        _game.Click(crew.EquipButton);
        _game.Run(0.2f);

        // The old game has to end before the next begins. What is asserted from here on has to
        // have been kept from one game to the next.
        _game.Dispose();
        _game = Begin();
        Assert.Equal((2, 3), (Mounted(Tank), Mounted("tiger_e")));
        float inGarage = ReloadOf(_game.Show(Tank));
        // Equipment and commander together must take a tenth off the reload: a bare time of 8 s
        // would have to become 7.2 s.
        Assert.Equal(bare * 0.9f, inGarage, 0.01f);
        Assert.Equal("Jonas Falk", Garage.CrewNameLabel.Text);
        // Kept for the battle, where the time between a shot and the next loaded round is compared
        // with it.
        float onSheet = ReloadOnSheet();

        // A collection of one vehicle leaves one card to pick, which the call of Single below
        // relies on.
        CommonDataManager.Instance.CreateVehicleCollection("Only").vehicleGuids = [Tank];
        Choose("nvn", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        _game.OpenForm(new NvsNGameMode());
        _game.Confirm();
        _game.RunUntil(() => !IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 10);
        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        _game.Click(pick.VPCollectionBar.Children[0]);
        _game.Run(0.3f);
        _game.Click(Labels(pick.VPCardList).Single());
        Assert.Equal("Jonas Falk", pick.VPCommanderName.Text);

        // The game is headless, so the test checks the texture that was loaded for the element.
        Texture? face = FaceOf(pick.VPCommanderIcon);
        _game.Click(pick.VPCommanderButton);
        _game.Run(0.1f);
        CrewPanel_ViewBinding wardrobe = _game.View<CrewPanel_ViewBinding>();
        _game.Click(wardrobe.SkinButton);
        // The last skin is taken. It has to differ in its face from the one worn before, or the
        // comparison of textures below would fail.
        _game.Click(wardrobe.SkinList.Children[^1]);
        _game.Press(Key.Escape);
        _game.Run(0.1f);
        Assert.NotSame(face, FaceOf(pick.VPCommanderIcon));
        _game.Deploy();
        _game.RunUntil(() => Player.IsAlive, atMostSeconds: 20);
        LockAllVehicles();
        // A loaded gun can still be blocked from firing. Both conditions must hold, or the shot
        // might not happen and the measured time would mean nothing.
        _game.RunUntil(() => Player.Gun().IsReloaded() && Player.Gun().GetFireBlockedType() == EFireBlockedType.None, atMostSeconds: 30);
        Player.Gun().FireActionToClient(createBullet: true);
        float fired = GameTime.Now;
        // The wait ends at the first check that finds the gun loaded, so the measured time can
        // exceed the reload a little. The tolerance of 0.15 s leaves room for that.
        _game.RunUntil(Player.Gun().IsReloaded, atMostSeconds: 20);
        Assert.Equal(onSheet, GameTime.Now - fired, 0.15f);

        // The bot drives the same vehicle as the player, so equipment and commander stored for
        // that guid would show up here if they were given to bots too.
        VehicleInitSystem bot = CreateVehicleUtility.CreateTankBot(TestField.Info(Tank), Player.Vehicle!.GetPosition() + new Vector3(15, 1, 0), Quaternion.Identity, TeamManager.Team.red, isIdle: true);
        _game.RunUntil(() => bot.IsLoaded, atMostSeconds: 10);
        Assert.Equal((0, null), (bot.equipmentBuffDataList.Count, bot.commanderCrewData.Get()));
        Assert.Contains(skill, Player.Vehicle!.VehicleBuffContainer!.GetAllBuffs().OfType<ISkillConfig>().Select(static one => one.GetSkillDisplayName()));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_sheet_follows_a_change_of_commander_at_once()
    {
        _game.Show(Tank);
        float bare = ReloadOnSheet();
        _game.Click(OpenCrew("Mara Lindqvist").EquipButton);
        Assert.Equal(0.95f * bare, ReloadOnSheet(), 0.1f);
        // With a bare reload of 8 s the sheet must show 8 s while the system is closed and 7.6 s
        // once it is opened. Opened comes last, so that unassigning the commander below still has
        // an effect to take away.
        foreach ((EToggleOption choice, float share) in new[] { (EToggleOption.closed, 1), (EToggleOption.opened, 0.95f) })
        {
            CommonDataManager.Instance.GetMiscSetting().commanderSystem = choice;
            // Writing the setting just changes a value. This callback announces it, and the sheet
            // has to follow without the tank being shown again.
            CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
            Assert.Equal(share * bare, ReloadOnSheet(), 0.1f);
        }

        _game.Click(OpenCrew("Mara Lindqvist").UnassignButton);
        // No tolerance is needed, since both numbers are parsed from the same kind of rounded
        // label.
        Assert.Equal(bare, ReloadOnSheet());
    }

    [Fact]
    public void A_commander_without_a_greatest_friendship_has_a_bar_all_the_same()
    {
        _game.Show(Tank);
        CrewManager.Instance.GetCrews().Find(static one => one.guid == "falk")!.maxFriendship = 0;
        CrewPanel_ViewBinding crew = OpenCrew("Jonas Falk");
        _game.Click(crew.SkinButton);
        // A greatest friendship of 0 is shown as 1, so the bar stands at 0 / 1 = 0 instead of
        // dividing by zero.
        Assert.Equal(("0 / 1", 0), (crew.SkinFriendshipLabel.Text, crew.SkinFriendshipFill.Value));
    }

    [Fact]
    public void Equipment_that_is_no_longer_known_can_be_taken_off()
    {
        // A record whose guid belongs to no equipment, added before the tank is shown so that it
        // already fills a slot when the panel opens.
        AchievementManager.Instance.GetEquipmentStorageDataList().Add(new EquipmentStorageData { equipmentGuid = "gone", mountedVehicleGuid = Tank });
        _game.Show(Tank);
        Control slot = OpenEquipment().Slots.Children[0];
        Assert.Equal(LocalizationManager.Get("UnknownEquipment"), slot.Text("eq-equipped-slot-name"));
        _game.Click(slot);
        Assert.Equal(0, Mounted(Tank));
    }

    [Fact]
    public void Back_closes_only_what_is_on_top()
    {
        _game.Show(Tank);
        CrewPanel_ViewBinding crew = OpenCrew("Jonas Falk");
        foreach ((Control button, Control layer) in new (Control, Control)[] { (crew.SkinButton, crew.SkinOverlay), (crew.DetailSkillsGrid.Children[0], crew.SkillOverlay) })
        {
            // Both buttons were taken before the loop. If the skill grid has been rebuilt since,
            // the old button is no longer in the visual tree and the present one is clicked
            // instead.
            _game.ScrollAndClick(button.IsAttachedToVisualTree() ? button : crew.DetailSkillsGrid.Children[0]);
            Assert.True(layer.IsVisible);
            _game.Press(Key.Escape);
            Assert.Equal((false, true), (layer.IsVisible, crew.Overlay.IsVisible));
        }

        BackToTheBar(UDocUIEnum.CREW_PANEL);
        _game.Click(OpenEquipment().SyncButton);
        _game.Run(0.2f);
        // This Escape may end nothing but the sync: BackToTheBar first asserts that the equipment
        // panel is still shown.
        _game.Press(Key.Escape);
        Assert.False(IsShown(UDocUIEnum.BATTLE_CONFIG));
        BackToTheBar(UDocUIEnum.EQUIPMENT_PANEL);
        _game.Open<BattleConfig_ViewBinding>("data", UDocUIEnum.BATTLE_CONFIG);
        BackToTheBar(UDocUIEnum.BATTLE_CONFIG);
        _game.Open<AvatarPanel_ViewBinding>(Garage.ProfileButton, UDocUIEnum.AVATAR_PANEL);
        BackToTheBar(UDocUIEnum.AVATAR_PANEL);
        _game.Open<TechTreePanel_ViewBinding>(Garage.TechTreeButton, UDocUIEnum.TECH_TREE_PANEL);
        BackToTheBar(UDocUIEnum.TECH_TREE_PANEL);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_showcase_turns_by_a_drag_swaps_commanders_and_leads_back()
    {
        _game.Show(Tank);
        _game.Click(OpenCrew("Jonas Falk").ShowcaseButton);
        CharacterMonoComponent first = WaitForPerson(null);
        BaseCharacterData? falk = first.characterData;
        var view = (CharacterShowcasePanel_UIViewResource)_game.Screen<CharacterShowcaseUICtrl>().ViewResource;
        Quaternion before = first.Transform.Rotation;
        Vector2 middle = _game.MiddleOf(view.touch);
        _game.Drag(middle, middle + new Vector2(300, 0));
        // The dot product of two unit quaternions is the cosine of half the angle between them, so
        // a value below 0.95 means a turn of more than about 36 degrees. Abs is needed because q
        // and -q are the same rotation.
        Assert.True(MathF.Abs(Quaternion.Dot(before, first.Transform.Rotation)) < 0.95f);

        _game.Click(view.avatarScroller.GetVisualDescendants().OfType<Button>().First(static cell => cell.Tag is CrewData { guid: not "falk" } && cell.IsEffectivelyVisible));
        // Passing the old data keeps the wait from ending at once on the commander who is still
        // standing there.
        WaitForPerson(falk);
        Assert.NotEqual("Jonas Falk", view.characterName.Text);

        _game.Press(Key.Escape);
        _game.RunUntil(() => IsShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        WaitForVehicle(_game);
        Assert.False(_game.IsOpen<CharacterShowcaseUICtrl>());
        Assert.Empty(_game.Errors);
    }

    private static float ReloadOf(BaseInitSystem tank) => ((VehicleInitSystem)tank).vehicleComponents.mainTankFire!.GetReloadTime();

    private static int Mounted(string guid) => AchievementManager.Instance.GetEquipmentStorageDataList().Count(record => record.mountedVehicleGuid == guid);

    /// <summary>
    /// The row is found by its translated label, so the lookup does not depend on the language. A
    /// text such as "7.2s" loses its unit and is read as 7.2.
    /// </summary>
    private float ReloadOnSheet()
    {
        _game.Run(0.1f);
        Control row = Garage.VehicleDataContainer.Children.First(static row => UDocUIUtil.FindElement<TextBlock>(row, "row-label")?.Text == LocalizationManager.Get("ReloadTime"));
        return float.Parse(row.Text("row-value").TrimEnd('s'), CultureInfo.InvariantCulture);
    }

    private EquipmentPanel_ViewBinding OpenEquipment() => _game.Open<EquipmentPanel_ViewBinding>("equipment", UDocUIEnum.EQUIPMENT_PANEL);

    /// <summary>
    /// The icon's Tag holds the task that loads its texture, and ResultOf hands back what that task
    /// yields. A Tag of another type makes the cast fail.
    /// </summary>
    private Texture? FaceOf(Icon element) => _game.ResultOf((Task<Texture?>)element.Tag!);

    private CrewPanel_ViewBinding OpenCrew(string name)
    {
        CrewPanel_ViewBinding crew = _game.Open<CrewPanel_ViewBinding>(Garage.CrewBar, UDocUIEnum.CREW_PANEL);
        _game.ScrollAndClick(Labels(crew.CrewList, "crew-name").Single(label => label.Text == name));
        return crew;
    }

    private void BackToTheBar(UDocUIEnum screen)
    {
        Assert.True(IsShown(screen));
        _game.Press(Key.Escape);
        _game.Run(0.3f);
        // The screen stands on both sides of the comparison so that a failure names it. The dialog
        // is checked too, because leaving must not raise a question.
        Assert.Equal((screen, false, false, true), (screen, IsShown(screen), IsShown(UDocUIEnum.GAME_DIALOG), _game.IsSeen(Garage.DefaultBar)));
    }

    private CharacterMonoComponent WaitForPerson(BaseCharacterData? gone)
    {
        var people = new List<CharacterMonoComponent>();
        // The scene is searched afresh at each check. The pattern accepts exactly one person, so
        // the wait goes on while the old and the new one are both present, or while the new one is
        // not initialized.
        _game.RunUntil(() =>
        {
            people.Clear();
            Scene.Find("AvatarRoot")?.Collect(people);
            return people is [{ isInitialized: true } person] && person.characterData != gone && !IsShown(UDocUIEnum.LOADING_PANEL);
        }, atMostSeconds: 20);
        _game.Run(0.5f);
        return people[0];
    }
}
