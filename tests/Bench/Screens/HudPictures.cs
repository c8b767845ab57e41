/*
 * Plays one capture-zone battle from its configuration form to the result and the screen after it,
 * and calls Keep at each stage. Show drives the game in order and waits for a screen or a delay
 * before the pictures, while InEach repeats a stage for each chosen language. ShowBattle can
 * therefore run several times within the same battle, so it closes the menu, team list, map,
 * orders and chat that it opens.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Bench.Screens;

/// <summary>Fights for zones, from the choice of a vehicle to the reward, and keeps a picture of all that lies over the battle.</summary>
internal sealed class HudPictures : PictureTour
{
    /// <summary>
    /// Stays empty with --flat, and InEach then shows a stage just once. Otherwise each entry must
    /// be the name of an ELangOption value, since Enum.Parse throws on others.
    /// </summary>
    private string[] _languages = [];

    public override string Name => "hud-pictures";
    public override string Summary => $"pictures of everything that lies over a battle ({CommonOptions}, --languages en,de,jp)";

    private static GameModePanel_ViewBinding Hud => PlayerHands.OpenView<GameModePanel_ViewBinding>();

    protected override async Task Show(Options options)
    {
        if (!options.Has("--flat"))
            _languages = (options.Text("--languages") ?? "en,de,jp").Split(',');
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = EToggleOption.closed;
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        GameModeManager.Instance.StartGameMode(new CaptureZoneGameMode());
        await Until(static () => IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        await Until(static () => IsShown(UDocUIEnum.CAPTURE_ZONE_PANEL));
        await Frame.Delay(2);
        // The stage is passed as a function, not as a started task, because InEach has to run it
        // anew after each change of language.
        await InEach(() => Keep("deploy"));

        Press(PlayerHands.OpenView<CaptureZonePanel_ViewBinding>().DeployButton);
        await Until(static () => Player.IsAlive);
        LockAllVehicles();
        await Frame.Delay(2);
        await InEach(ShowBattle);

        GameModeManager.Instance.ShowVictoryOrDefault(true);
        await Frame.Delay(1);
        await InEach(() => Keep("result"));
        Press(Hud.NextButton);
        await Until(static () => !IsShown(UDocUIEnum.GAME_MODE_PANEL));
        await Frame.Delay(4);
        await InEach(() => Keep("after"));
    }

    private async Task InEach(Func<Task> show)
    {
        // No languages are chosen for flat pictures: they are kept in all those that --language names.
        if (_languages.Length == 0)
            await show();
        foreach (string language in _languages)
        {
            LocalizationManager.ChangeLanguage(Enum.Parse<ELangOption>(language));
            // Keep gets the same names in each language, so the prefix tells them apart: "deploy"
            // is kept once under "en-" and once under "de-".
            Prefix = $"{language}-";
            await show();
        }
    }

    private async Task ShowBattle()
    {
        // Open these screens again, since they set their texts only when they open.
        foreach (UIEnum screen in (UIEnum[])[UIEnum.VEHICLE_BASE_UI, UIEnum.TANK_UI])
        {
            UIManager.Instance.RemoveUI(screen);
            UIManager.Instance.ShowUI(screen);
        }

        await Frame.Delay(1);
        // The centre notice, the countdown and the mode message are sent together, so that a
        // single picture holds them all.
        InformationUtil.SendCenterInformation(LocalizationManager.Get("ExitModeConfirm"));
        VtrEventManager.DispatchEvent(new ModeCountDownEvent { CountDown = 3, CountDownTitle = "DeployCoolDown", CountDownDescription = "Deploy" });
        VtrEventManager.DispatchEvent(new GameModeInformationEvent { Title = LocalizationManager.Get("DestroyVehicle"), Information = $"{Players[0].NickName} > {Players[1].NickName}" });
        await Keep("hud");

        VtrEventManager.FastDispatchEvent<ModeMenuToggleEvent>();
        await Keep("menu", frames: 12);
        // The same event opens and closes the menu, so it must be sent in pairs. Without this
        // second one the menu would lie over the pictures that follow.
        VtrEventManager.FastDispatchEvent<ModeMenuToggleEvent>();

        GameModeManager.Instance.GetGameMode()!.ShowTeam();
        await Keep("teams");
        GameModeTeamXmlComponent.Current!.Hide();

        GameModeTacticalMapXmlComponent map = PlayerHands.Part<GameModeTacticalMapXmlComponent>();
        map.Show();
        // Selects the vehicle of the first player that counts as a friend, or passes null if there
        // is none.
        map.Units!.SelectVehicle(Players.Find(static player => TacticalVehicleTrackPlugin.IsFriend(player.Vehicle))?.Vehicle);
        await Keep("map", frames: 8);
        map.Hide();

        // Single throws unless exactly one VehicleBaseUICtrl is found among all entities.
        // Reopening the screen above must therefore replace the old one, not add a second.
        PieMenu orders = GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<VehicleBaseUICtrl>().Single().GetView()!.messageAction;
        orders.BeginSelectItem();
        orders.IsVisible = true;
        await Keep("orders");
        orders.IsVisible = false;

        (Hud.ChatArea.IsVisible, Hud.ChatInputBar.IsVisible) = (true, true);
        // The line is sent only after the chat area is visible. It names the second player, so the
        // battle needs at least two.
        VtrEventManager.DispatchEvent(new BattleChatReceiveEvent { Message = $"{Players[1].NickName}: {LocalizationManager.Get("AttackBwd")}", IsTacticAction = true });
        await Keep("chat");
        (Hud.ChatArea.IsVisible, Hud.ChatInputBar.IsVisible) = (false, false);
    }
}
