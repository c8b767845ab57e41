/*
 * Makes the garage's asset bundle impossible to find, and checks that pressing Play then leads to
 * a dialog and back to the login panel, from where a second attempt succeeds.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Garage;

public sealed class BrokenGarageTests
{
    [Fact]
    public void A_garage_that_cannot_be_loaded_says_so_and_can_be_entered_once_it_is_mended()
    {
        using HeadlessGame game = HeadlessGame.StartAsPlayer(3);
        game.Click(game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);

        MapData garage = MapDataManager.Instance.GetGarageMap()!;
        // The name is kept because the map data is changed in place, and the second attempt reads
        // the same object.
        string bundle = garage.buildInfo.assetBundleName;
        garage.buildInfo.assetBundleName = "nothing.client";
        game.Click(game.View<LoginPanel_ViewBinding>().PlayButton);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 20);
        Assert.False(GarageManager.Instance.inGarage.Get());
        game.Press(Key.Escape);

        // The right name has to be back before Play is pressed again.
        garage.buildInfo.assetBundleName = bundle;
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL), atMostSeconds: 5);
        game.Click(game.View<LoginPanel_ViewBinding>().PlayButton);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        GarageVisit.WaitForVehicle(game);
    }
}
