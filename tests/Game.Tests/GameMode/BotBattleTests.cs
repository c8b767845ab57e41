/*
 * Plays the same capture zone battle twice, with bots alone in the field, and compares length and
 * final positions to show that a seed fixes the whole course. Play builds and disposes its own
 * game each time, so that the second run starts from the same state as the first.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Tests.Screens;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class BotBattleTests
{
    [Fact]
    public void Bots_fight_for_zones_to_the_end_and_one_seed_always_brings_the_same_battle()
    {
        (float Seconds, int Zones, Vector3[] Places) first = Play(), second = Play();
        Assert.True(first.Zones > 2, $"Only {first.Zones} zones were taken.");
        Assert.Equal(first.Seconds, second.Seconds);
        Assert.Equal(first.Places, second.Places);
    }

    /// <summary>A battle that the player only watches.</summary>
    private static (float Seconds, int Zones, Vector3[] Places) Play()
    {
        using var field = new Battlefield(seed: 2);
        bool isOver = false;
        // Kept in a variable so that the same delegate can be removed later.
        EventDispatcherDelegate<ModeShowVictoryOrDefeatEvent> note = _ => isOver = true;
        VtrEventManager.AddListener(note);
        // Must be stored before the mode starts and its form is confirmed unchanged.
        foreach (string group in (string[])["capturezone", "capturezone__0"])
            StorageAPI.SetNumberValue(group, "ScoreToEnd", 100);

        var mode = new CaptureZoneGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        field.Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        field.Game.Click(field.Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        Vector3[] places = [];
        field.Game.RunUntil(() =>
        {
            // Keeps the last positions at which anyone was alive, since an empty list at the end
            // would make the comparison meaningless.
            Vector3[] now = [.. GameModeManager.Instance.GetBattlePlayerList().Where(player => player.IsAlive).Select(player => player.Vehicle!.GetPosition())];
            places = now.Length > 0 ? now : places;
            return isOver;
        }, atMostSeconds: 600);
        VtrEventManager.RemoveListener(note);
        Assert.Empty(field.Game.Errors);
        return (mode.GetGameTime(), CaptureZoneAPI.GetCaptureZoneInfos().Count(static zone => zone.IsComplete()), places);
    }
}
