/*
 * Starts a large endless skirmish, joins it as an observer and collects one picture for each type
 * of camera shot. Watch first leaves the choice to the director and waits for types not yet in the
 * seen set, until the time is up or all are found. StepThrough then asks for further shots by
 * button and adds to the same set, so no type is pictured twice. The result is printed as a count
 * and a list.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.OB;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Bench.Screens;

/// <summary>Watches a battle from the side, and keeps a picture of each kind of shot that the director takes.</summary>
internal sealed class ObserverPictures : PictureTour
{
    /// <summary>Time scale between two pictures.</summary>
    private const float Haste = 4;

    public override string Name => "observer";
    public override string Summary => $"pictures of what an observer sees ({CommonOptions}, --minutes 10)";

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    protected override async Task Show(Options options)
    {
        Choose("skirmish", ("FriendTankNum", 14), ("EnemyTankNum", 15), ("IsInfinite", 1));
        GameModeManager.Instance.StartGameMode(new TotalWarGameMode());
        await Until(() => IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        // More than 20 living players are required, out of the 29 tanks asked for above, so the
        // battle is well filled without waiting for the last ones.
        await Until(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && Players.Count(static player => player.IsAlive) > 20);
        await Keep("pick");
        Press(PlayerHands.OpenView<VehiclePickPanel_ViewBinding>().VPObserverButton);
        // The option is in minutes and Watch takes seconds: the default of 10 gives 600.
        await Watch((float)options.Number("--minutes", 10) * 60);
    }

    private async Task Watch(float seconds)
    {
        OBCameraDirector director = OBService.Instance!.Director;
        var seen = new HashSet<OBCameraDirector.ShotType>();
        float end = GameTime.Now + seconds;
        // Stops early once the set is as large as the enum, since there is nothing new left to
        // wait for.
        while (GameTime.Now < end && seen.Count < Enum.GetValues<OBCameraDirector.ShotType>().Length)
        {
            GameTime.Scale = Haste;
            // The time limit is part of the condition, because a type that is still missing may
            // not come up at all.
            await Until(() => GameTime.Now >= end || !seen.Contains(director.CurrentShot));
            // Back to normal speed before the camera settles, so that the picture is not taken in
            // fast motion.
            GameTime.Scale = 1;

            // Wait until the camera has arrived and the overlay shows the shot.
            float arrival = GameTime.Now + 3;
            await Until(() => GameTime.Now >= arrival);
            // The director may have changed the shot during the wait, so the current one is read
            // again. Add returns false for a type already seen, and no picture is kept.
            if (seen.Add(director.CurrentShot))
                await Keep($"{director.CurrentShot}");
        }

        await StepThrough(director, seen);
        Console.WriteLine($"observer.shots {seen.Count} {string.Join(' ', seen)}");
    }

    /// <summary>Steps through the shots, as a player can, and keeps pictures of those that have none yet.</summary>
    private async Task StepThrough(OBCameraDirector director, HashSet<OBCameraDirector.ShotType> seen)
    {
        AutoOBOverlay_ViewBinding overlay = PlayerHands.OpenView<AutoOBOverlay_ViewBinding>();
        // Presses the first row whose Tag is the uid of a living player. Rows of the dead are
        // passed over, and First throws if nobody is left.
        Press(overlay.root.GetLogicalDescendants().OfType<Button>().First(static row => row.Tag is int uid && Players.Exists(player => player.Uid == uid && player.IsAlive)));
        for (int i = 0; i < 9; i++)
        {
            Press(overlay.ShotNextButton);
            float arrival = GameTime.Now + 4;
            // Waits 4 seconds of game time after each press before the shot is read, so that the
            // camera and overlay can follow.
            await Until(() => GameTime.Now >= arrival);
            if (seen.Add(director.CurrentShot))
                await Keep($"{director.CurrentShot}");
        }
    }
}
