using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Screens;

namespace Vantrel.Tests.Garage;

/// <summary>The way into the garage, and what a player finds there.</summary>
internal static class GarageVisit
{
    public static HeadlessGame Begin()
    {
        HeadlessGame game = HeadlessGame.StartAsPlayer(3);
        game.Click(game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        game.Click(game.View<LoginPanel_ViewBinding>().PlayButton);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        WaitForVehicle(game);
        return game;
    }

    public static void WaitForVehicle(HeadlessGame game) =>
        game.RunUntil(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 20);

    public static Control[] Cards(GaragePanel_ViewBinding view) => [.. view.VehicleGrid.Children];

    public static string NameOn(Control card) => UDocUIUtil.FindElement<TextBlock>(card, "name")!.Text!;
}
