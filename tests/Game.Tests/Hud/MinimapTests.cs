/*
 * Puts one friend and one enemy on a battlefield and reads the marks that the minimap draws for
 * them. Friends appear as ellipses and enemies as paths, so Marks finds a side by the type of its
 * shape. The test compares the friend's mark before and after a known move, and the enemy's mark
 * before and after it is revealed.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Screens;
using Xunit;

namespace Vantrel.Tests.Hud;

/// <summary>The small map in a corner of the battle.</summary>
public sealed class MinimapTests : IDisposable
{
    private readonly Battlefield _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void North_is_up_and_only_enemies_in_sight_are_on_the_map()
    {
        _field.Enter(new PlainMode());
        GameModeManager.Instance.LoadBattleUI(null);
        VehicleInitSystem friend = Spawn(new Vector3(0, 60, 0), GameDataManager.PlayerTeam);
        VehicleInitSystem enemy = Spawn(new Vector3(60, 60, 0), TeamManager.GetEnemyTeam());
        enemy.GetIdentity()!.Hide();
        // The mark appears some time after the tank, so its position can be read only from here
        // on.
        Game.RunUntil(() => Marks<Avalonia.Controls.Shapes.Ellipse>().Length == 1, atMostSeconds: 5);
        Assert.DoesNotContain(Marks<Avalonia.Controls.Shapes.Path>(), Game.IsSeen);
        Vector2 before = Game.MiddleOf(Marks<Avalonia.Controls.Shapes.Ellipse>()[0]);

        // 100 metres to the north and 50 to the east.
        friend.GetRigidbody()!.Position += new Vector3(50, 40, 100);
        enemy.GetIdentity()!.Show(10);
        Game.Run(0.3f);
        Vector2 way = Game.MiddleOf(Marks<Avalonia.Controls.Shapes.Ellipse>()[0]) - before;
        // Both bounds are positive, so a map mirrored along either axis fails. They stand 1 to 2,
        // like the 50 and 100 metres.
        Assert.True(way.X > 5 && way.Y > 10, $"it moved by {way}");
        Assert.Contains(Marks<Avalonia.Controls.Shapes.Path>(), Game.IsSeen);
        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// Returns a loaded tank that is idle, so that its mark moves only when the test moves it.
    /// </summary>
    private VehicleInitSystem Spawn(Vector3 at, TeamManager.Team team)
    {
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankBot(TestField.Info("t34_85"), at, Quaternion.Identity, team, isIdle: true);
        Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        return tank;
    }

    /// <summary>
    /// Searches the overlay anew on each call, because marks can be added or removed between
    /// frames.
    /// </summary>
    private T[] Marks<T>() where T : Control =>
        [.. Game.View<GameModePanel_ViewBinding>().root.GetLogicalDescendants().OfType<FractionPanel>().Single(static panel => panel.Classes.Contains("mm-overlay")).Children.OfType<T>()];
}
