/*
 * Lets frames pass while GameTime.Scale is 0 and separates what must go on from what must stand
 * still. Light, rain, the replay of a test shot and the time limit of the login have to continue;
 * a soldier's velocity and a target's position may not change. The tests with photos start a
 * battle through FightOn and stop it with EnterPhoto, which also checks the scale. The lobby test
 * needs no battle and sets the scale itself.
 */
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

/// <summary>Photos, test shots and the lobby while the battle is paused.</summary>
public sealed class StandingTimeTests : ModeTests
{
    private static PhotoModePlugin Photo => GameModeManager.Instance.GetGameMode()!.GetPlugin<PhotoModePlugin>()!;

    [Fact]
    public void A_photo_shows_the_hour_and_the_rain_that_were_chosen_for_it()
    {
        // The choice is made before the battle starts, so that the first reading of the light is
        // taken at noon under a clear sky and can serve as the measure for the night.
        DynamicWeatherConfig choice = DynamicWeatherManager.Instance.Config;
        (choice.timePreset, choice.specificWeather, choice.enabled) = (TimePreset.Noon, WeatherAPI.ClearSky, true);
        FightOn("proving-ground", new PlayFieldGameMode());
        Game.RunUntil(static () => WeatherSystem.IsReady, atMostSeconds: 10);
        EnterPhoto();
        using var sky = new FreeCameraWeather();
        float noon = SoftLight();
        sky.SetTimeOfDay(18, 0);
        Game.Run(0.2f);
        sky.SetTimeOfDay(0, 0);
        Game.Run(0.2f);
        float night = SoftLight();
        Assert.InRange(night, 0, 0.7f * noon);
        // The clock runs for a second and is stopped again, to show that the running battle does
        // not overwrite the hour chosen for the photo.
        GameTime.Scale = 1;
        Game.Run(1);
        GameTime.Scale = 0;
        Assert.Equal(SoftLight(), night, 0.01f);

        while (sky.Weather != WeatherAPI.Storm)
            sky.Cycle(1);
        Game.Run(0.1f);
        ParticleSystem rain = Scene.Find("Rain")!.Get<ParticleSystem>()!;
        int drops = rain.Count;
        Assert.InRange(drops, 2000, 5000);
        // The rain has to follow the camera: 60 units further on, half a second must be enough to
        // bring the count back within a fifth of the old one, for example 2400 to 3600 for 3000
        // drops.
        Photo.Camera!.MoveTo(Photo.Camera.CameraTransform.Position + Vector3.UnitX * 60);
        Game.Run(0.5f);
        Assert.InRange(rain.Count, drops * 4 / 5, drops * 6 / 5);

        // Apply comes before Exit so that the storm stays when the battle goes on; ten seconds
        // later the rain must be as dense as in the photo.
        sky.Apply();
        Photo.Exit();
        Game.Run(10);
        Assert.InRange(rain.Count, drops * 4 / 5, drops * 6 / 5);

        static float SoftLight() => Scene.Find("CelestialLight")!.GetAbove<Atmosphere>()!.Ambient!.Value.At(Vector3.UnitY).Length();
    }

    [Fact]
    public void A_soldier_is_photographed_in_the_midst_of_his_charge()
    {
        PlayFieldGameMode mode = FightOn("proving-ground", new PlayFieldGameMode());
        Vector3 place = Player.Vehicle!.GetPosition() + new Vector3(30, 0, 0);
        OfflineBotBattlePlayer bot = mode.GetPlugin<BotSpawnPlugin>()!.SpawnBotNear(TestField.Info("brandt"), place, Quaternion.Identity, GameDataManager.PlayerTeam, aiAttack: true);
        Game.RunUntil(() => bot.IsAlive, atMostSeconds: 10);
        ArmyPlayerData state = ((ArmyInitSystem)bot.Vehicle!).Container!.playerData;
        // The vertical part is set to zero, so a bot that is merely falling after its spawn does
        // not pass for one that is charging.
        Game.RunUntil(() => (state.Velocity.Get() with { Y = 0 }).Length() > 2, atMostSeconds: 20);
        Vector3 speed = state.Velocity.Get();
        EnterPhoto();
        Game.Run(1);
        // The comparison is exact, because even slight braking during the pause would change the
        // pose in the picture.
        Assert.Equal(speed, state.Velocity.Get());
    }

    [Fact]
    public void A_test_shot_is_shown_to_its_end_though_the_battle_waits()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        BaseInitSystem target = Field.Spawn(7, TeamManager.Team.red, Player.Vehicle!.GetPosition() + new Vector3(30, 1, 0)).Vehicle!;
        Game.Run(2);
        EnterPhoto();
        ArmorInspectService.Begin(target, CamManager.Instance.GetGameCamera());
        Game.RunUntil(static () => IsShown(UDocUIEnum.ARMOR_PANEL), atMostSeconds: 10);
        ArmorPanel_ViewBinding panel = Game.View<ArmorPanel_ViewBinding>();
        // The replay is switched on before the shot, since the test waits for it to begin within a
        // second of TapRay.
        panel.ModuleReplayToggle.Value = true;
        Game.Run(1);

        Vector3 place = target.GetPosition(), side = target.GetRigidbody()!.Transform.Right;
        // The ray starts 40 units to the right of the target, 1.1 above its position, and points
        // back at it, so it meets the flank.
        ArmorInspectService.TapRay(new Ray(place + Vector3.UnitY * 1.1f + side * 40, -side));
        Game.RunUntil(GameMainInternalDamageReplayUIComponent.IsReplaying.Get, atMostSeconds: 1);
        Game.RunUntil(() => !GameMainInternalDamageReplayUIComponent.IsReplaying.Get(), atMostSeconds: 8);
        Assert.Equal((0f, place), (GameTime.Scale, target.GetPosition()));
        ArmorInspectService.End();
    }

    [Fact]
    public void A_lobby_that_does_not_answer_is_given_up_though_the_battle_waits()
    {
        using var lobby = new LobbyService();
        lobby.BeginLogIn();
        GameTime.Scale = 0;
        // Scaled time does not advance here, so the stage can reach Timeout only by a clock that
        // ignores the scale.
        Game.RunUntil(static () => LobbyService.LogInStage == ELogInStage.Timeout, atMostSeconds: 12);
    }

    private void EnterPhoto()
    {
        Photo.Enter();
        // The panel is awaited before the scale is checked, so callers may rely on both when this
        // returns.
        Game.RunUntil(static () => IsShown(UDocUIEnum.PHOTO_MODE_PANEL), atMostSeconds: 5);
        Assert.Equal(0, GameTime.Scale);
    }
}
