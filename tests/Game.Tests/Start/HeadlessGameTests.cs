/*
 * Tests the headless game itself: that a seed fixes its course, that its clock can follow real
 * time, that it can start repeatedly in one process, and that errors and missed conditions are
 * reported. Several tests pass a start action of their own in place of the whole game, so that
 * only the needed parts run. Patrol supplies the course that is compared between seeds.
 */
using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Starting;

public sealed class HeadlessGameTests
{
    [Fact]
    public void Games_of_one_seed_are_equal_and_leave_nothing_behind()
    {
        string first = Play(seed: 7);
        Assert.Equal(first, Play(seed: 7));
        // The places are square numbers under either seed, so only the frame numbers, which follow
        // from the random delays, can differ.
        Assert.NotEqual(first, Play(seed: 8));

        static string Play(ulong seed)
        {
            Patrol patrol = null!;
            using HeadlessGame game = HeadlessGame.Start(seed, () =>
            {
                SceneObject root = Scene.Create("root");
                root.Add<GameWorldRunner>();
                patrol = root.Add<Patrol>();
            });
            // Twenty delays of at most 2 s take up to about 40 s, so the limit of 60 s leaves a
            // margin.
            game.RunUntil(() => patrol.Way.Count == 20, atMostSeconds: 60);
            Assert.NotNull(GameWorldRunner.World);
            Assert.Empty(game.Errors);
            return string.Join(' ', patrol.Way);
        }
    }

    [Fact]
    public void A_paced_game_keeps_to_the_clock_on_the_wall()
    {
        using HeadlessGame game = HeadlessGame.Start(1, static () => { }, isPaced: true);
        game.Run(0.5f);
        double lasted = game.Host.RealNow;
        Assert.True(lasted > 0.45, $"Half a second was over after {lasted} s.");
        // The game clock may be at most 0.05 s ahead of the real one.
        Assert.InRange(game.Host.Now, 0.45, lasted + 0.05);
    }

    [Fact]
    public void The_whole_game_starts_again_and_again_in_one_process()
    {
        // The second pass would show static state that the first game has left behind.
        for (int i = 0; i < 2; i++)
        {
            using HeadlessGame game = HeadlessGame.Start(1);
            game.Run(1);
            Assert.Empty(game.Errors);
            Assert.True(GamePreLoadRoot.IsValid && TimeScaleManager.IsValid);
            Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_MAIN_OVERLAY));
            Assert.Equal(3, game.Host.Service<UiService>().Ui.Documents.Children.Count);
        }
    }

    [Fact]
    public void Errors_from_everywhere_are_collected_also_after_the_log_was_reset()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => { });
        GameLog.Init();
        GameLog.Error(LogModule.Battle, "no ammunition");
        EngineLog.Error("no ground");
        // The exception arises in a task that nobody awaits, so Forget has to report it under the
        // given name. The frames run next give it time to arrive.
        Work.Run(() => throw new IOException("no disk")).Forget("Saving");
        game.Run(0.1f);

        Assert.Equal(["no ammunition", "no ground", "Saving failed: no disk"], game.Errors);
    }

    [Fact]
    public void What_does_not_come_true_in_time_is_named()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => { });
        TimeoutException late = Assert.Throws<TimeoutException>(() => game.RunUntil(() => GameTime.Now > 3, atMostSeconds: 2));
        // The message quotes the condition's source text, so a change to the lambda above must be
        // repeated here.
        Assert.Equal("After 2 s this is still not so: () => GameTime.Now > 3", late.Message);
        Assert.Equal(2, game.Host.Now, 1e-3);
    }

    private sealed class Patrol : SceneComponent
    {
        [NotStored] public List<string> Way = [];

        protected override void OnFirstFrame() => Walk().Forget("patrol");

        private async Task Walk()
        {
            // The loop has no end of its own; only the token given to the delay can stop it.
            for (int i = 0; ; i++)
            {
                int number = i;
                int place = await Work.Run(() => number * number);
                await Frame.Delay(Rand.Game.Range(0f, 2f), Object.Token);
                // For i = 3 the entry is "9@" followed by the frame in which the delay ended.
                Way.Add($"{place}@{GameTime.Frame}");
            }
        }
    }
}
