/*
 * Visits the mode cards and then up to four game modes, and keeps pictures of the screens each one
 * brings up. Show starts the modes in turn and leaves each before the next, waiting until scene
 * loading is over. Begin carries the modes with a battle from their configuration form to their
 * first screen, and the Show methods then stage what is worth seeing. Some of them set saved
 * choices first, which must happen before the mode starts.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Bench.Screens;

/// <summary>Plays a little of the war zone, the waves and the play field, and keeps a picture of each of their screens.</summary>
internal sealed class ModePictures : PictureTour
{
    public override string Name => "modes";
    public override string Summary => $"pictures of the screens of the modes ({CommonOptions}, --only skirmish|warzone|waves|playfield)";

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    private static T View<T>() where T : UdocUIViewResource => PlayerHands.OpenView<T>();

    /// <summary>
    /// Waits by the game clock and not by the wall clock, so the battle has moved on by that much
    /// however long the frames take.
    /// </summary>
    private static Task Wait(float seconds)
    {
        float end = GameTime.Now + seconds;
        return Until(() => GameTime.Now >= end);
    }

    protected override async Task Show(Options options)
    {
        Press(View<GaragePanel_ViewBinding>().StartBattleButton);
        await Keep("cards", frames: 12);
        // The cards were opened only for their picture. The modes below are started directly and
        // not by pressing a card.
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MODE_SELECT_PANEL);

        (string Name, Func<Task> Show)[] modes = [("skirmish", ShowSkirmish), ("warzone", ShowWarZone), ("waves", ShowWaves), ("playfield", () => ShowPlayField(isFlat: options.Has("--flat")))];
        // Without --only each mode is compared with its own name, so all run. With it just the one
        // with exactly that name runs, and an unknown name runs none.
        foreach ((_, Func<Task> show) in modes.Where(mode => (options.Text("--only") ?? mode.Name) == mode.Name))
        {
            await show();
            ModeAPI.ExitMode();
            // The next mode may start only when the scene of the last one is no longer loading.
            await Until(() => !AssetBundleManager.IsLoadingScene);
        }
    }

    /// <summary>
    /// The form appears before the battle: it is pictured under the name that the mode gives
    /// itself, then confirmed. Returns once firstScreen is shown, so callers can use that screen at
    /// once.
    /// </summary>
    private async Task Begin(BaseGameMode mode, UDocUIEnum firstScreen)
    {
        GameModeManager.Instance.StartGameMode(mode);
        await Keep($"{mode.GetModeName()}-form", frames: 4);
        Press(View<BattleConfig_ViewBinding>().ConfirmButton);
        await Until(() => IsShown(firstScreen));
    }

    /// <summary>Shows only the form of a skirmish: its battle has no screens of its own.</summary>
    private Task ShowSkirmish()
    {
        GameModeManager.Instance.StartGameMode(new TotalWarGameMode());
        return Keep("Skirmish-form", frames: 4);
    }

    private async Task ShowWarZone()
    {
        // The numbers of friends and enemies are chosen before Begin, since the mode starts there.
        Choose("warzone", ("FriendNum", 3), ("EnemyNum", 1));
        await Begin(new WarZoneGameMode(), UDocUIEnum.WARZONE_PANEL);
        await Keep("warzone-pick", frames: 4);
        Press(View<WarZonePanel_ViewBinding>().SpawnButton);
        // Needs all players alive, not just the local one, because the map below selects the
        // vehicle of the second.
        await Until(() => Players.TrueForAll(static player => player.IsAlive));
        CaptureZoneAPI.CapturingZone(1, TeamManager.Team.red, 1);
        await Wait(3);
        await Keep("warzone");

        GameModeTacticalMapXmlComponent map = PlayerHands.Part<GameModeTacticalMapXmlComponent>();
        map.Show();
        map.Units!.SelectVehicle(Players[1].Vehicle);
        await Keep("map");
        // Changes the zoom while the map is still open, so the two pictures differ only in scale.
        map.PanZoom!.SetZoom(3);
        await Keep("map-zoomed");
        map.Hide();

        VtrEventManager.FastDispatchEvent<WarZoneShowReturnHintEvent>();
        await Keep("warzone-spent");
    }

    private async Task ShowWaves()
    {
        var mode = new RoguelikeGameMode();
        await Begin(mode, UDocUIEnum.ROGUELIKE_PANEL);
        // The count is checked too: with only the local player in the list, the test for living
        // players would pass before any enemy has come.
        await Until(() => Players.Count > 1 && Players.TrueForAll(static player => player.IsAlive));
        await Wait(2);
        await Keep("waves");
        // FindAll makes a new list, so killing players cannot disturb the walk even if it changes
        // Players.
        Players.FindAll(static player => !player.IsLocalPlayer()).ForEach(static enemy => enemy.Kill());
        IReadOnlyList<RoguelikeBuffDefinition> cards = RoguelikeBuffCatalog.GetAll();
        var pool = new RoguelikeBuffPool(cards);
        // Draws from the pool until a crew skill comes up, taking the last card of each draw.
        // Enumeration stops at the first match; after 100 draws without one, First throws.
        RoguelikeBuffDefinition skill = Enumerable.Range(0, 100).Select(_ => pool.SelectBuffs(1)[^1]).First(static card => card.IsCrewSkill);
        VtrEventManager.DispatchEvent(new RoguelikeBuffSelectionEvent { WaveNumber = 1, Choices = [cards[0], cards[11], skill] });
        await Keep("waves-cards");
        // These indexes need a catalogue of at least 28 cards. Two cards are confirmed so that the
        // list opened next has something to show.
        mode.ConfirmBuffSelection(cards[2]);
        mode.ConfirmBuffSelection(cards[27]);
        PlayerHands.Part<RoguelikeHudComponent>().OpenList();
        await Keep("waves-list");
    }

    private async Task ShowPlayField(bool isFlat)
    {
        // The map and the vehicle are settled before the mode is made and started.
        ChooseMap("proving-ground").isForPractice = false;
        PlayerGameData.SelectedVehicleInfo = VehicleInfoManager.Instance.GetVehicleInfoByGuid("pz4_h", checkKey: true);
        var mode = new PlayFieldGameMode();
        await Begin(mode, UDocUIEnum.VEHICLE_PICK_PANEL);
        await Frame.Next();
        Press(View<VehiclePickPanel_ViewBinding>().VPConfirmButton);
        await Until(() => Player.IsAlive);

        // Moves the player 5 to the side of the first pad that has an icon, so the pad is near but
        // not under the tank. Without such a pad First throws.
        Player.MoveTo(Scene.Collect<PointFunctions>().First(static pad => pad.icon is not null).Transform.Position + new Vector3(5, 0, 0));
        View<PlayFieldPanel_ViewBinding>().BulletLogToggle.Value = true;
        // A long line tests how the log wraps its text.
        BulletManager.OnBulletLog(281474976710657, "Ricochet", "A line of the log, as long as those that tell why a shell did not get through the plate that it has met.");
        await Wait(3);
        await Keep("playfield");

        // The editor comes first and is left again before photo mode is entered on the same
        // battle.
        await ShowFieldEditor(mode);
        mode.GetPlugin<PhotoModePlugin>()!.Enter();
        await Until(() => IsShown(UDocUIEnum.PHOTO_MODE_PANEL));
        PhotoModePanel_ViewBinding photo = View<PhotoModePanel_ViewBinding>();
        Press(photo.PhotoCameraTuneButton);
        // ToArray fixes the list of tabs before the first is pressed, so a change in the card
        // cannot break the loop. The name of each tab ends up in the name of its picture.
        foreach (Button tab in photo.PhotoCameraTuneCard.GetLogicalDescendants().OfType<Button>().Where(static button => button.Classes.Contains("tab")).ToArray())
        {
            Press(tab);
            await Keep($"photo-{tab.Name}");
        }

        // The world is not drawn, so there is nothing to take a photo of.
        if (isFlat)
            return;

        Press(photo.PhotoShutterButton);
        await Frame.Until(() => photo.PhotoPreviewOverlay.IsVisible);
        await Keep("photo-preview");
    }

    private async Task ShowFieldEditor(PlayFieldGameMode mode)
    {
        Press(View<PlayFieldPanel_ViewBinding>().FreeEditButton);
        await Until(() => IsShown(UDocUIEnum.PLAYFIELD_EDITOR_PANEL));
        PlayFieldEditorPanel_ViewBinding editor = View<PlayFieldEditorPanel_ViewBinding>();
        Press(editor.EditorPauseButton);
        // A point 1 above the vehicle's position, so that a tap aims at its body and not at the
        // ground under it.
        Vector3 tank = Player.Vehicle!.GetPosition() + Vector3.UnitY;
        mode.GetPlugin<BotSpawnPlugin>()!.SpawnBotNear(Player.VehicleInfo!, tank, Quaternion.Identity, TeamManager.GetEnemyTeam(), aiAttack: false);
        mode.GetPlugin<PlayFieldEditorPlugin>()!.FreeCamSystem!.CameraController!.SetOrbit(35, 30);
        // The spawned bot counts among the players, so this waits for it as well as for the local
        // player.
        await Until(() => Players.TrueForAll(static player => player.IsAlive));
        await Tap(tank);
        await Keep("editor-move");
        Press(editor.EditorRotateButton);
        Press(editor.EditorCameraTuneButton);
        await Keep("editor-rotate");
        Press(editor.EditorArmorButton);
        await Keep("editor-armour", frames: 8);
        // Ends the armour view before the next tool is chosen, so it does not show in the
        // "editor-aim" picture.
        ArmorInspectService.End();
        Press(editor.EditorFaceButton);
        // The -1 takes back the height added above: the tap lands at the vehicle's own height, 4
        // to one side and 8 along z.
        await Tap(tank + new Vector3(-4, -1, 8));
        await Keep("editor-aim");
        Press(editor.EditorExitButton);
        await Frame.Delay(1);

        static async Task Tap(Vector3 place)
        {
            await Frame.Drawn();
            // The point is projected after a drawn frame, so the camera has taken up its latest
            // position. Move, press and release are then queued together as one short tap.
            Vector2 at = CamManager.Instance.GetGameCamera()!.WorldToScreen(place).AsVector2();
            foreach (InputEventKind kind in (InputEventKind[])[InputEventKind.MouseMove, InputEventKind.MouseDown, InputEventKind.MouseUp])
                SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(kind) { Position = at });
        }
    }
}
