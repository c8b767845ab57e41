/*
 * Checks what becomes of unsaved work when the workshop is left, closed, cut off or restarted
 * after a crash. Each test runs once for vehicles and once for maps, through the nested Workshop
 * class, which passes its calls on to the home of the kind under test. The number of parts serves
 * as the fingerprint of the work: a test notes it, restarts the game, and waits until the same
 * number is open again. Name, Parts and IsLoading come from the current game mode, so they can be
 * read only while a workshop is entered.
 */
using Avalonia.Controls;
using GServerCrossPlatformGameImplSharedLibs.Message;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.MapWorkshop;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>
/// Unsaved work leaves the disk only by being saved, or by a "yes" to a question that has warned of its loss. What opens by itself never
/// takes the name of a newer save. Both hold for vehicles and for maps.
/// </summary>
public sealed class UnsavedWorkTests
{
    /// <summary>
    /// Closed and Left answer the question with yes, while LeftForBattle leaves without one.
    /// ClosedTwice closes again while the question is open and is let through;
    /// ClosedTwiceWithoutDraft does the same with the saves unavailable and is refused. BySystem
    /// does nothing before the restart.
    /// </summary>
    public enum End { BySystem, ClosedTwice, ClosedTwiceWithoutDraft, Closed, Left, LeftForBattle }

    [Theory, InlineData(false), InlineData(true)]
    public void Work_waits_until_the_player_has_agreed_to_lose_it(bool isMap)
    {
        using var home = new Workshop(isMap);
        home.Enter();
        home.Build();
        // Every later wait compares with this number, so Build has to produce the same count each
        // time.
        int parts = Workshop.Parts;
        home.Restart();
        // None of these six ends may lose the work, and each is proved by the next start, which
        // waits for the same parts. That includes the yes in Closed and Left: the question came up
        // while the work was still loading, so it could not yet warn of a loss.
        foreach ((End end, bool isAskedWhileLoading) in (ReadOnlySpan<(End, bool)>)
            [(End.ClosedTwice, false), (End.Closed, true), (End.Left, true), (End.LeftForBattle, false), (End.ClosedTwiceWithoutDraft, false), (End.BySystem, true)])
            Finish(end, isAskedWhileLoading);

        // Here the work is open before the question comes, so the yes does discard it and the
        // workshop is empty on the next visit. The work is built again for the following round.
        foreach (End end in (End[])[End.Left, End.Closed])
        {
            Finish(end, isAskedWhileLoading: false);
            home.Enter();
            home.Game.Run(2);
            // The end stands on both sides of the comparison only so that a failure names it.
            Assert.Equal((end, 0), (end, Workshop.Parts));
            home.Build();
            home.Restart();
        }

        Assert.Empty(home.Game.Errors);

        // The work of the previous session opens by itself, perhaps behind the question.
        void Finish(End end, bool isAskedWhileLoading)
        {
            home.Start();
            if (!isAskedWhileLoading)
                WaitForWork(end);
            Func<bool> mayClose = home.Game.Host.Service<DisplayService>().Display.MayClose!;
            if (end == End.ClosedTwiceWithoutDraft)
                home.Game.Host.Service<SaveLock>().UnavailableFile = "saves";   // as if another game was running
            // The first attempt to close has to be refused, as this is what brings up the
            // question. The other two ends ask nothing.
            if (end == End.Left)
                GameModeManager.Instance.TryExitGameMode();
            else if (end is End.Closed or End.ClosedTwice or End.ClosedTwiceWithoutDraft)
                Assert.False(mayClose());
            if (isAskedWhileLoading)
                WaitForWork(end);
            if (end is End.Left or End.Closed)
                home.Answer(static dialog => dialog.ConfirmButton);
            else if (end == End.LeftForBattle)
                GameModeManager.Instance.ExitGameMode();
            else if (end != End.BySystem)
                Assert.Equal((end, end == End.ClosedTwice), (end, IsSeen() && mayClose()));
            home.Restart();
        }

        // Returns true once the dialog is up, so that it can stand in front of the second mayClose
        // in one expression. Closing again before the question is on the screen would not test a
        // second attempt.
        bool IsSeen()
        {
            home.Game.RunUntil(static () => GameDialog.IsSeen, atMostSeconds: 1);
            return true;
        }

        void WaitForWork(End end) => home.Game.RunUntil(() => Workshop.Parts == parts && !Workshop.IsLoading, atMostSeconds: 30, $"the work is open, before the end {end}");
    }

    /// <summary>After a crash, the player neither opens nor deletes the draft, and goes on with the saved design.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void An_old_draft_does_not_take_the_name_of_a_newer_save(bool isMap)
    {
        // The longest name of a vehicle has no room for a number.
        string name = isMap ? "Phoenix" : new('P', MessageBounds.DISPLAY_NAME), other = isMap ? "Phoenix 2" : name[..^2] + " 2";
        using var home = new Workshop(isMap);
        home.Enter();
        home.Build();
        home.Save(name);
        home.Extend();
        // The draft has one part more than the save. The rest of the test tells the versions apart
        // by this number.
        int draft = Workshop.Parts;
        // The marker makes the next start treat the last game as crashed, so it asks about the
        // draft before opening it.
        home.Game.Host.Service<SaveLock>().SetCrashMarker(true);
        home.Restart();

        home.Enter();
        // No to opening and no to deleting: the draft stays on the disk and must turn up again
        // later in the test.
        home.Answer(static dialog => dialog.CancelButton, "DraftOfBrokenGame");
        home.Answer(static dialog => dialog.CancelButton, "ConfirmDeleteItem");
        home.Load(name);
        home.Extend();

        // Work of this game comes back from a battle without a question.
        GameModeManager.Instance.ExitGameMode();
        home.Game.Run(0.2f);
        home.Enter();
        home.Game.RunUntil(() => Workshop.Parts == draft && !Workshop.IsLoading, atMostSeconds: 30);
        home.Extend();
        home.Save(name);
        // Without the marker, the next start opens the old draft by itself instead of asking. By
        // now the save under the same name is newer and has draft + 1 parts.
        home.Game.Host.Service<SaveLock>().SetCrashMarker(false);
        home.Restart();

        home.Enter();
        home.Game.RunUntil(() => Workshop.Parts == draft && !Workshop.IsLoading, atMostSeconds: 30);
        // The draft had to give way. "Phoenix" becomes "Phoenix 2", while the vehicle name of full
        // length loses its last two characters to make room for " 2".
        Assert.Equal(other, Workshop.Name);
        home.Save(Workshop.Name);
        home.Load(name);
        // Saving the renamed draft must not have touched the newer save, which still has its extra
        // part.
        Assert.Equal((name, draft + 1), (Workshop.Name, Workshop.Parts));

        // A draft that is newer than the save keeps the name.
        home.Extend();
        home.Restart();
        home.Enter();
        home.Game.RunUntil(() => Workshop.Parts == draft + 2 && !Workshop.IsLoading, atMostSeconds: 30);
        Assert.Equal(name, Workshop.Name);
        Assert.Empty(home.Game.Errors);
    }

    /// <summary>
    /// Exactly one of the two homes exists, depending on isMap. Calling both with ?. therefore
    /// reaches just the one under test.
    /// </summary>
    private sealed class Workshop(bool isMap) : IDisposable
    {
        private readonly PartsHome? _vehicles = isMap ? null : new();
        private readonly MapHome? _maps = isMap ? new() : null;

        /// <summary>
        /// A null Map means that vehicles are being built. If neither workshop is the current mode,
        /// these three throw.
        /// </summary>
        public static string Name => Map?.CurrentMapName.Get() ?? Vehicle!.CurUserDefined.Get().definedName;
        public static int Parts => Map?.RegisteredItems.Count ?? Vehicle!.GetRules().Count;
        public static bool IsLoading => Map?.IsLoadingMap ?? Vehicle!.IsBusy;

        public HeadlessGame Game => _maps?.Game ?? _vehicles!.Game;

        private static MapDIYGameMode? Map => GameModeManager.Instance.GetGameMode() as MapDIYGameMode;
        private static VehicleDIYGameMode? Vehicle => GameModeManager.Instance.GetGameMode() as VehicleDIYGameMode;

        /// <summary>Starts to enter the workshop.</summary>
        public void Start() => GameModeManager.Instance.StartGameMode(isMap ? new MapDIYGameMode() : new VehicleDIYGameMode());

        public void Enter()
        {
            _maps?.Enter();
            _vehicles?.Enter();
        }

        public void Build()
        {
            _maps?.BuildField();
            _vehicles?.BuildTank();
        }

        /// <summary>
        /// Adds a single part, on which the counts draft + 1 and draft + 2 rely. The vehicle gets
        /// it on its first rule.
        /// </summary>
        public void Extend()
        {
            _maps?.Place("Crates");
            _vehicles?.Equip(PartsHome.Item, Vehicle!.GetRules()[0].ruleGuid);
        }

        /// <summary>
        /// The left side is null only when there is no vehicle home. A failed vehicle save gives
        /// false, which ?? does not replace, so it fails the assertion instead of trying the map.
        /// </summary>
        public void Save(string name) => Assert.True(_vehicles?.Ask(Vehicle!.SaveVehicleAsync(name, overwrite: true, thumbnail: false)).Ok ?? Map!.SaveMapChecked(name, overwrite: true).Ok);

        public void Load(string name) => Assert.True((_vehicles?.Ask(Vehicle!.LoadVehicleAsync(name)) ?? _maps!.Ask(Map!.LoadMapByNameAsync(name))).Ok);

        public void Restart()
        {
            _maps?.Restart();
            _vehicles?.Restart();
        }

        /// <param name="button">The button to click.</param>
        /// <param name="question">Text key of the question; null for any.</param>
        public void Answer(Func<GameDialog_ViewBinding, Button> button, string? question = null)
        {
            // Naming the question matters where two follow each other, since the first dialog
            // could otherwise be taken for the second.
            Game.RunUntil(() => GameDialog.IsSeen && (question is null || GameDialog.Question == LocalizationManager.Get(question)), atMostSeconds: 5);
            Game.Click(button(Game.View<GameDialog_ViewBinding>()));
            Game.Run(0.1f);
        }

        public void Dispose()
        {
            _maps?.Dispose();
            _vehicles?.Dispose();
        }
    }
}
