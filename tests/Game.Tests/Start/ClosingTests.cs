/*
 * Disposes a headless game at a chosen moment of loading or battle and checks that its error list
 * stays empty. Begin drives the game up to the start of a loading stage and returns without
 * waiting for that stage to finish, so the few frames its caller then runs fall inside the
 * loading. The errors are read after disposal, so that those logged while closing count too.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Starting;

/// <summary>The player closes the window while the game is loading, or in a battle.</summary>
public sealed class ClosingTests
{
    /// <summary>
    /// The waits of 2, 5 and 8 frames thus come to 0.04, 0.1 and 0.16 seconds of game time.
    /// </summary>
    private const float Frame = 0.02f;

    /// <summary>
    /// The order matters: Begin treats everything up to Content as needing no steps.
    /// </summary>
    public enum Loading { Boot, Content, Garage, Battlefield, Vehicles, Reward }

    [Theory]
    [InlineData(Loading.Boot)]
    [InlineData(Loading.Content)]
    [InlineData(Loading.Garage)]
    [InlineData(Loading.Battlefield)]
    [InlineData(Loading.Vehicles)]
    [InlineData(Loading.Reward)]
    public void The_game_ends_without_an_error(Loading what)
    {
        // Close the game some frames after the loading has begun.
        foreach (int frames in (int[])[2, 5, 8])
        {
            // Begin does nothing for Boot and Content, so this choice is the only difference
            // between those two cases.
            HeadlessGame game = what == Loading.Boot ? HeadlessGame.Start(1, GameStart.Boot) : HeadlessGame.Start(1);
            using (game)
            {
                Begin(game, what);
                game.Run(frames * Frame);
            }

            // The variable is declared outside the using block so that the error list can still be
            // read here.
            Assert.True(game.Errors.Count == 0, $"After {frames} frames: {string.Join('\n', game.Errors)}");
        }
    }

    /// <summary>The game is closed in a later battle, whose screens and vehicles have replaced those of earlier battles.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void The_game_ends_without_an_error_in_a_later_battle(int battles)
    {
        HeadlessGame game = HeadlessGame.Start(1);
        using (game)
        {
            game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
            BattleSteps.Choose("ffa", ("BotCount", 2));
            // With battles = 2, the first battle is left for the garage, and the second is still
            // running when the block disposes the game.
            for (int battle = 1; battle <= battles; battle++)
            {
                game.Fight(new FreeForAllGameMode());
                game.Run(12);
                if (battle < battles)
                {
                    GameModeManager.Instance.ExitGameMode();
                    game.GoOnToGarage();
                }
            }
        }

        Assert.Empty(game.Errors);
    }

    /// <summary>A task that a click begins must be resumed by the scene, since only then can the scene cancel it.</summary>
    [Fact]
    public void What_a_click_begins_goes_on_with_the_scene()
    {
        using HeadlessGame game = HeadlessGame.StartAsPlayer(1);
        // Stays null if the click never reaches the button, which fails the comparison as well.
        SynchronizationContext? context = null;
        Button button = game.View<LoginPanel_ViewBinding>().CleanCacheButton;
        button.Click += (_, _) => context = SynchronizationContext.Current;
        game.Click(button);
        Assert.Same(game.Host, context);
    }

    private static void Begin(HeadlessGame game, Loading what)
    {
        if (what <= Loading.Content)
            return;

        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        if (what == Loading.Garage)
        {
            VtrEventManager.FastDispatchEvent<LoginPlayEvent>();
            return;
        }

        BattleSteps.Choose("ffa", ("BotCount", 2));
        // Confirming only begins the loading. For Battlefield no wait follows, so the game closes
        // in the first frames after this click.
        game.Click(game.OpenForm(new FreeForAllGameMode()).ConfirmButton);
        if (what == Loading.Battlefield)
            return;

        game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 60);
        game.Deploy();
        // Waits only until the player has a vehicle, not until he is alive, so that the Vehicles
        // case closes in between.
        game.RunUntil(() => BattleSteps.Player.Vehicle is not null, atMostSeconds: 20);
        if (what == Loading.Vehicles)
            return;

        // Reward goes one step further: the battle is left once the player lives, and the game
        // closes in the frames after that exit.
        game.RunUntil(() => BattleSteps.Player.IsAlive, atMostSeconds: 20);
        GameModeManager.Instance.ExitGameMode();
    }
}
