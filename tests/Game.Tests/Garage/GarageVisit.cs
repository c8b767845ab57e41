using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.Garage;

/// <summary>The way into the garage, and what a player finds there.</summary>
internal static class GarageVisit
{
    public static HeadlessGame Begin(Edition? edition = null)
    {
        HeadlessGame game = HeadlessGame.StartAsPlayer(3, edition);
        game.Click(game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        game.Click(game.View<LoginPanel_ViewBinding>().PlayButton);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        WaitForVehicle(game);
        return game;
    }

    public static void WaitForVehicle(HeadlessGame game) =>
        game.RunUntil(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 20);

    public static int Voices(HeadlessGame game) => game.Host.Service<AudioService>().VoiceCount;

    /// <summary>The row of a setting in a list, if it is there.</summary>
    public static Control? Row(Panel list, string key) => list.GetLogicalDescendants().OfType<Border>().FirstOrDefault(
        row => row.Classes.Contains("row") && row.IsEffectivelyVisible && row.FindLogicalDescendantOfType<TextBlock>()?.Text == LocalizationManager.Get(key));

    /// <summary>Steps to another choice of a setting.</summary>
    public static void Step(HeadlessGame game, Panel list, string key, string way = "picker-next") => game.Click(UDocUIUtil.FindElement<Button>(Row(list, key)!, way)!);

    public static Control[] Cards(GaragePanel_ViewBinding view) => [.. view.VehicleGrid.Children];

    public static string NameOn(Control card) => UDocUIUtil.FindElement<TextBlock>(card, "name")!.Text!;
}
