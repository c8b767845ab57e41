/*
 * Goes through the garage's lists, crew, showcase, mods, vehicle pick and quay, and keeps a
 * picture of each screen. Show first sets up a commander and an avatar, then runs the parts that
 * --only asks for, each starting from a loaded panther_g. The parts open screens through Open,
 * which skips the menus, and leave them by Back or by removing the panel. UntilVehicleStands ties
 * them together, as a part may end while the garage is still coming back.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Goes through lists, crew and mods, and keeps a picture of each screen.</summary>
internal sealed class GaragePictures : PictureTour
{
    public override string Name => "garage-pictures";
    public override string Summary => $"pictures of lists, crew, mods and the quay ({CommonOptions}, --only lists,crew,showcase,mods,pick,quay)";

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    private static GaragePanel_ViewBinding Garage => PlayerHands.OpenView<GaragePanel_ViewBinding>();

    private static Task UntilVehicleStands() => Until(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });

    /// <summary>
    /// Waits before loading as well as after, since the part before may have left a mode or a scene
    /// that is still returning to the garage.
    /// </summary>
    private static async Task Show(string vehicle)
    {
        await UntilVehicleStands();
        GarageManager.Instance.LoadVehicle(TestField.Info(vehicle));
        await UntilVehicleStands();
    }

    /// <summary>
    /// Returns the view only once the screen is shown, so callers can press its buttons at once.
    /// </summary>
    private static async Task<T> Open<T>(UDocUIEnum screen) where T : UdocUIViewResource
    {
        UDocUIManager.Instance.ShowGameComponentUI(screen);
        await Until(() => BattleSteps.IsShown(screen));
        return PlayerHands.OpenView<T>();
    }

    private static void Back() => ExitEvent.Instance.Invoke(new ExitContext());

    protected override Task ShowStart(Options options) => Keep("start");

    protected override async Task Show(Options options)
    {
        await Keep("arrival");
        // Removed first, so that this panel does not lie over the pictures that follow.
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_INSTALLED_PANEL);
        // Done before any part runs, so that the crew and profile pictures show the same commander
        // whichever parts are chosen.
        CommanderAssignments.Assign(TestField.Info("panther_g"), CrewManager.Instance.GetCrews().Find(static crew => crew.guid == "falk"));
        AchievementManager.Instance.AddCommanderFriendship("falk", 20);
        CommonDataManager.Instance.SetAvatar("sato", CommanderState.NoSkin);
        (string Name, Func<Task> Show)[] parts = [("lists", ShowLists), ("crew", ShowCrew), ("showcase", ShowShowcase), ("mods", ShowMods), ("pick", ShowPick), ("quay", ShowQuay)];
        // Parts run in the order of the table. Quay comes last, as it reloads the garage's scene
        // and ends with another vehicle.
        foreach ((_, Func<Task> show) in parts.Where(part => IsWanted(options, part.Name)))
        {
            // Each part gets the same vehicle, so it gives the same pictures alone or after
            // others.
            await Show("panther_g");
            await show();
        }
    }

    private async Task ShowLists()
    {
        // Adds a collection only if there is none, so that a second run on the same data does not
        // add another.
        if (CommonDataManager.Instance.GetVehicleCollections().Count == 0)
            CommonDataManager.Instance.CreateVehicleCollection("Cats").vehicleGuids = ["panther_g", "tiger_e", "leopard1", "gepard"];
        // The collection was written straight to the data, so the bar must be rebuilt before its
        // second button is pressed.
        Tests.Garage.GarageWork.Part<GarageCollectionXmlComponent>().RefreshActiveCollection();
        Press(Garage.CollectionBar.Children[1]);
        await Keep("garage");
        // The same button again, to take the collection off before the full list is shown.
        Press(Garage.CollectionBar.Children[1]);
        Press(Garage.VehicleListButton);
        Press(Garage.VehicleListHost.Part<Button>("filter-btn"));
        await Keep("list");
        Back();
        Press(Garage.VehicleOverrideButton);
        await Keep("override");
        Back();
        await Open<TechTreePanel_ViewBinding>(UDocUIEnum.TECH_TREE_PANEL);
        await Keep("tech-tree", frames: 15);
        Back();
        VehicleDataInfoUtil.ShowDetailedVehicleInfo(GarageManager.Instance.GetVehicle()!);
        await Keep("data");
        VehicleDataInfoUtil.CloseVehicleInfo();
    }

    private async Task ShowCrew()
    {
        // The panel takes its vehicle from this static field, so it is set before the panel opens.
        EquipmentXmlCtrl.vehicle = GarageManager.Instance.GetVehicle();
        EquipmentPanel_ViewBinding equipment = await Open<EquipmentPanel_ViewBinding>(UDocUIEnum.EQUIPMENT_PANEL);
        // If the first slot is disabled, up to two cards are pressed to fill the slots. ToList
        // copies them first, so a press that rebuilds the container does not upset the walk.
        if (!equipment.Slots.Children[0].IsEnabled)
            equipment.CardContainer.Children.Take(2).ToList().ForEach(Press);
        await Keep("equipment");
        Back();

        CrewPanel_ViewBinding crew = await Open<CrewPanel_ViewBinding>(UDocUIEnum.CREW_PANEL);
        await Keep("crew");
        Press(crew.SkinButton);
        await Keep("skins");
        // Leaves only the skins; the crew panel stays open, as its skill grid is pressed next.
        Back();
        Press(crew.DetailSkillsGrid.Children[1]);
        await Keep("skills");
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.CREW_PANEL);

        AvatarPanel_ViewBinding profile = await Open<AvatarPanel_ViewBinding>(UDocUIEnum.AVATAR_PANEL);
        await Keep("portraits");
        Press(profile.FlagTabButton);
        await Keep("flags");
        Press(profile.TitleTabButton);
        await Keep("titles");
        Back();
    }

    private async Task ShowShowcase()
    {
        Press((await Open<CrewPanel_ViewBinding>(UDocUIEnum.CREW_PANEL)).ShowcaseButton);
        // While the root is missing, the comparison with true gives false and the wait goes on.
        // One initialized figure is enough to end it.
        await Until(static () => Scene.Find("AvatarRoot")?.Collect<CharacterMonoComponent>().Exists(static person => person.isInitialized) == true);
        GameModeManager.Instance.GetGameMode<ShowcaseGameMode>()!.SetDrag(60);
        await Keep("showcase");
        Back();
    }

    private async Task ShowMods()
    {
        await Open<ModHub_ViewBinding>(UDocUIEnum.MOD_HUB);
        await Keep("mods");
        Back();
        // Sent by hand before the panel opens, so that the picture does not depend on a real check
        // of the version.
        VtrEventManager.DispatchEvent(new GameMainCheckVersionEvent { Version = "1.1" });
        await Open<ModInstalledPanel_ViewBinding>(UDocUIEnum.MOD_INSTALLED_PANEL);
        await Keep("installed");
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_INSTALLED_PANEL);
        VtrEventManager.DispatchEvent(new GameMainDownloadStateEvent { UpgradeState = EUpgradeState.None });
        // This menu is no screen of the UI manager, so it is opened and closed through the
        // service, and the control is kept for closing it.
        Control menu = UiGallery.BuildMenu();
        SceneHost.Current.Service<UiService>().Ui.Open(menu, UiBand.Screens, 20);
        await Keep("menu-widgets");
        SceneHost.Current.Service<UiService>().Ui.Close(menu);
    }

    private async Task ShowPick()
    {
        GameModeManager.Instance.StartGameMode(new NvsNGameMode());
        await Until(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        // Waits for the loading panel to go too, since the pick panel can be shown while it still
        // covers the view.
        await Until(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL));
        await Keep("pick");
        // Leads back to the garage, which the next part's Show waits for.
        ModeAPI.ExitMode();
    }

    private async Task ShowQuay()
    {
        List<CommonData.GarageMapInfo> garages = CommonDataManager.Instance.GetGarageMapInfoList();
        // Each change of this list is followed by a reload of the scene, which puts the change on
        // the screen. The new entry is marked as selected, so the reload takes the quay.
        garages.Add(new() { mapGuid = "quay", isSelected = true, isPhysics = true });
        await GarageManager.Instance.AsyncReloadScene();
        await Show("panther_g");
        await Keep("quay", frames: 15);
        await Show("s100");
        await Keep("quay-boat", frames: 15);
        // With no entry left, the reload brings back the hall. The boat is then pictured there
        // again, to compare with the quay.
        garages.Clear();
        await GarageManager.Instance.AsyncReloadScene();
        await Show("s100");
        await Keep("hall-boat", frames: 15);
    }
}
