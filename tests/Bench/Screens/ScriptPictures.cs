/*
 * Copies the example mods into the mod folder, then lets the inherited Run go on, and Show visits
 * what the mods add: the list of modes, the weather panel, the options of a mode and, unless told
 * otherwise, a battle. The copy has to come before the inherited Run, so that the files are in
 * place when the game looks for mods. ShowBattle continues from the options screen that Show
 * leaves open.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Bench.Screens;

/// <summary>Installs example mods with scripts, and keeps pictures of what these show: the list of modes, a panel, options, and a battle.</summary>
internal sealed class ScriptPictures : PictureTour
{
    public override string Name => "scripts";
    public override string Summary => $"pictures of what the example mods show ({CommonOptions}, --vehicle ID, --only screens)";

    /// <summary>
    /// Searches the world again on each access, and Single throws unless exactly one such component
    /// exists.
    /// </summary>
    private static GameMainUICtrl Main => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<GameMainUICtrl>().Single();
    private static GameMainPanel_UIViewResource Layer => (GameMainPanel_UIViewResource)Main.ViewResource;

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    public override void Run(Options options)
    {
        string examples = Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "..", "examples"));
        foreach (string file in Directory.GetDirectories(examples, "*-lua").SelectMany(static folder => Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories)))
        {
            // The path relative to the examples folder keeps each mod in its own folder:
            // my-lua/a/b.txt ends up as my-lua/a/b.txt below the mod folder.
            string target = Path.Combine(ResourceConsts.GetModDir().FullName, Path.GetRelativePath(examples, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            // Overwriting lets the tour run repeatedly and pick up changed examples.
            File.Copy(file, target, overwrite: true);
        }

        base.Run(options);
    }

    private static T View<T>() where T : UdocUIViewResource => PlayerHands.OpenView<T>();

    protected override async Task Show(Options options)
    {
        await Keep("garage", frames: 6);

        Press(View<GaragePanel_ViewBinding>().StartBattleButton);
        await Keep("cards", frames: 12);
        VtrEventManager.FastDispatchEvent<GameModeSelectLuaModeEvent>();
        await Keep("list", frames: 4);
        Main.Entity.Get<GameMainLuaModeUIComponent>()!.CloseLuaGameMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MODE_SELECT_PANEL);
        // Calls the handler of the binding directly, without a key event. The indexer depends on
        // an example mod having registered a binding with exactly this name.
        InputAPI.GetBindings()["Weather panel"].KeyPerformed!(default);
        await Keep("panel", frames: 4);
        InputAPI.GetBindings()["Weather panel"].KeyPerformed!(default);

        GameModeMiscManager.Instance.QuickEnterLuaGameMode("KeyPoint");
        await Keep("options", frames: 4);
        if (options.Text("--only") != "screens")
            await ShowBattle(options.Text("--vehicle"));
    }

    private async Task ShowBattle(string? vehicle)
    {
        // This button is found by its translated text, and Single demands exactly one match among
        // the options.
        Press(Layer.customOption.GetVisualDescendants().OfType<Button>().Single(static button => button.Content as string == LocalizationManager.Get("StartBattle")));
        await Until(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !AssetBundleManager.IsLoadingScene);
        await Frame.Next();
        // Without an ID the picker's own choice is confirmed. With one, the panel is removed by
        // hand and the pick is raised as an event, because no button is pressed that would do
        // either.
        if (vehicle is null)
            Press(View<VehiclePickPanel_ViewBinding>().VPConfirmButton);
        else
        {
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_PICK_PANEL);
            VehiclePickEvent.Raise(VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle, checkKey: true));
        }

        await Until(() => Players.Exists(static player => player.IsLocalPlayer() && player.IsAlive));

        // Only the default vehicle is moved: not every vehicle can stand in every position.
        if (vehicle is null)
        {
            CaptureZoneInfo zone = CaptureZoneAPI.GetCaptureZoneInfos()[0];
            // Places the player 25 units outside the zone's edge on its negative z side. For a
            // zone at z = 50 with a radius of 20, that is z = 5.
            Player.MoveTo(zone.point + new Vector3(0, 0, -zone.radius - 25));
        }

        // Waits by game time, not by a number of frames, so the battle advances equally far at any
        // frame rate.
        float end = GameTime.Now + 8;
        await Until(() => GameTime.Now > end);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_INSTALLED_PANEL);
        await Keep("battle", frames: 4);
    }
}
