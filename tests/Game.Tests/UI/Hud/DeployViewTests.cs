/*
 * Plays the choice of a spawn point in a capture-zone battle in a headless game, once for each
 * team. The test stores the team, opens the mode, compares the zone colours in three displays,
 * clicks through the marks and deploys. The vehicle must then stand nearest to the zone that was
 * proposed at the start.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The first look at a real battlefield, from either side.</summary>
public sealed class DeployViewTests : IDisposable
{
    private readonly Battlefield _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Theory, InlineData(TeamManager.Team.red), InlineData(TeamManager.Team.blue)]
    public void Every_zone_can_be_clicked_and_the_tank_appears_in_the_proposed_one(TeamManager.Team team)
    {
        // Stored before the form opens, because the mode has to start with this team.
        StorageAPI.SetStringValue("capturezone", "Team", team.ToString());
        Game.OpenForm(new CaptureZoneGameMode());
        Game.Confirm();
        Game.Run(2);
        Assert.Equal(team, GameDataManager.PlayerTeam);

        CaptureZonePanel_ViewBinding view = Game.View<CaptureZonePanel_ViewBinding>();
        CaptureZoneInfo[] zones = [.. CaptureZoneAPI.GetCaptureZoneInfos()];
        int proposed = Array.FindIndex(zones, zone => zone.zoneName == view.PickPointNameLabel.Text);
        Assert.True(zones[proposed].IsHeldBy(team));

        // The bases have their colours and all other zones are grey: in the bar, over the field and on the map.
        var colours = zones.Select(zone => !zone.IsComplete() ? HudColors.Neutral : zone.IsHeldBy(team) ? HudColors.Friend : HudColors.Enemy).ToArray();
        Assert.Contains(HudColors.Neutral, colours);
        // The comparison respects order and count, so each display needs one ring per zone, in the
        // order of the zones array.
        foreach (Control rings in (Control[])[view.ZoneBar, view.SceneZoneLayer, Game.View<GameModePanel_ViewBinding>().Main])
            Assert.Equal(colours, rings.GetLogicalDescendants().OfType<RadialProgress>().Select(static ring => ring.FillColor));

        // No bar covers a mark.
        float top = Game.MiddleOf(view.ZoneBar).Y - 44, bottom = Game.MiddleOf(view.PickBar).Y + (float)view.PickBar.Bounds.Height / 2 + 22;
        // The proposed zone is clicked again at the end, so that it is the chosen one when the
        // tank deploys. With five zones and proposal 2 the order is 0, 1, 2, 3, 4, 2.
        foreach (int zone in Enumerable.Range(0, zones.Length).Append(proposed))
        {
            // Y counts upwards here, so the zone bar gives the larger limit.
            Assert.InRange(Game.MiddleOf(view.SceneZoneLayer.Children[zone]).Y, bottom, top);
            Game.Click(view.SceneZoneLayer.Children[zone]);
            Assert.Equal(zones[zone].zoneName, view.PickPointNameLabel.Text);
        }

        Game.Click(view.DeployButton);
        Assert.True(GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player));
        Game.RunUntil(() => player.IsAlive, atMostSeconds: 20);
        // The nearest zone is enough, as the tank need not stand exactly on its point.
        Assert.Same(zones[proposed], zones.MinBy(zone => Vector3.Distance(zone.point, player.Vehicle!.GetPosition())));
        Assert.Empty(Game.Errors);
    }
}
