/*
 * Checks that vehicles, unsaved drafts and campaigns survive a time in which something they refer
 * to is unknown to the game. The vehicle tests take the data of one part out of DIYDataManager,
 * open the design and then make the part available again, while the campaign refers to a vehicle
 * id that the test never registers. In each case, what cannot be shown must stay stored unchanged,
 * even while other work is saved beside it.
 */
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>
/// A mod is missing for a day. The vehicles and campaigns that need it are complete again when it is back. Maps have a test of their own.
/// </summary>
public sealed class MissingModTests
{
    /// <summary>
    /// Nothing here registers a vehicle with this id, so the campaign refers to something that the
    /// game cannot find.
    /// </summary>
    private const string Lent = "lent-tank";

    [Fact]
    public void A_vehicle_waits_for_its_parts()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Equip(PartsHome.Item, mode.GetRules()[0].ruleGuid);
        Assert.True(home.Ask(mode.SaveVehicleAsync("Mongrel", overwrite: false, thumbnail: false)).Ok);
        string path = UserDIYDataManager.Instance.GetYamlVehicleInfo("Mongrel")!.yamlFilePath;
        byte[] whole = File.ReadAllBytes(path);

        home.Restart();
        // The data is kept in a variable, so that the same part can be put back later.
        DIYBaseData part = DIYDataManager.Instance.GetData(PartsHome.Item)!;
        DIYDataManager.Instance.RemoveData(part);
        mode = home.Enter();
        Assert.Contains(PartsHome.Item, home.Ask(mode.LoadVehicleAsync("Mongrel")).Message);
        // The vehicle must not open without the missing part, because saving it then would lose
        // that part for good. The file on disk must not change either.
        Assert.Empty(mode.GetRules());
        Assert.Equal(whole, File.ReadAllBytes(path));

        DIYDataManager.Instance.AddData(part);
        home.Ask(mode.LoadVehicleAsync("Mongrel"));
        // The three parts of BuildTank and the item.
        Assert.Equal(4, mode.GetRules().Count);
    }

    /// <summary>An unsaved vehicle also waits while another one is built and left unsaved.</summary>
    [Fact]
    public void An_unsaved_vehicle_waits_for_its_parts_until_it_is_given_up()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.BuildTank();
        home.Equip(PartsHome.Item, mode.GetRules()[0].ruleGuid);
        home.Restart();

        EnterWithoutPart();
        home.BuildTank();
        // A restart brings the missing part back. The draft that opens first is the newer one with
        // three parts; the older one with four must still be waiting.
        home.Restart();
        AssertOpen(3);

        // Leaving the mode and confirming gives up the newer draft, after which the older one
        // opens.
        GameModeManager.Instance.TryExitGameMode();
        home.Game.Click(home.Game.View<GameDialog_ViewBinding>().ConfirmButton);
        AssertOpen(4);

        home.Restart();
        EnterWithoutPart();
        // Confirming the question about the missing part gives up the draft, so no draft file may
        // remain.
        home.Game.Click(home.Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.Empty(Directory.GetFiles(Path.Combine(GamePaths.Saves, "drafts"), "*.yaml"));

        void EnterWithoutPart()
        {
            // The part must be gone before the mode is entered, as that is when the draft is
            // looked for.
            DIYDataManager.Instance.RemoveData(DIYDataManager.Instance.GetData(PartsHome.Item)!);
            home.Enter();
            home.Game.Run(1);
            Assert.Equal(LocalizationManager.Format("DraftLacksPart", $"{PartsHome.Item} (Item)"), GameDialog.Question);
        }

        void AssertOpen(int parts)
        {
            mode = home.Enter();
            home.Game.RunUntil(() => mode.bindings.Length == parts && !mode.IsBusy, atMostSeconds: 20);
        }
    }

    [Fact]
    public void A_campaign_keeps_forces_that_nobody_can_see()
    {
        using var field = new Battlefield();
        var mode = new HistoricalGameMode();
        field.Game.EnterEditor(mode, "proving-ground");
        CampaignForceGroupDefinition group = CampaignDocumentUtility.CreateReinforcement("Group");
        group.vehicles.Add(CampaignDocumentUtility.CreateVehicle(Lent));
        mode.CurCampaign.Get().reinforcements.Add(group);
        mode.CurPreset.Get().vehiclePresets.Add(new CommonData.HistoricalPreset.VehiclePreset { vehicleGuid = Lent, ownerTeam = TeamManager.Team.blue, count = 3 });
        mode.WritePreset("Loan");

        // Loading and saving again is where an unknown entry would be lost, so a known vehicle is
        // added in between.
        mode.LoadPreset(Saved());
        mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(mode.CurPreset.Get().vehiclePresets, ["is3"], TeamManager.Team.blue));
        mode.WritePreset("Loan");
        // The unknown vehicle keeps its place and its count of 3, and the added one follows with a
        // count of 1.
        Assert.Equal([(Lent, 3), ("is3", 1)], Saved().vehiclePresets.Select(static entry => (entry.vehicleGuid, entry.count)));
        Assert.Equal(Lent, Saved().campaign.reinforcements[0].vehicles[0].vehicleGuid);

        // Single also fails if the second save had added another preset instead of replacing the
        // first.
        static CommonData.HistoricalPreset Saved() => CommonDataManager.Instance.GetHistoricalPresets().Single(static preset => preset.presetName == "Loan");
    }
}
