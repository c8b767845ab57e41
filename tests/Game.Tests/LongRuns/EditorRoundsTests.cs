/*
 * Checks that repeated visits to the map editor and the campaign editor leave no resources behind.
 * Each of ten rounds places items in a new map, leaves, sets up a campaign and fights it to its
 * result, and leaves again; the resources are then counted in the garage. The counts are judged
 * together after the last round, because a leak shows only as growth across many of them. All
 * rounds share one game, which belongs to the battlefield that Dispose releases.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.MapWorkshop;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.LongRuns;

public sealed class EditorRoundsTests : IDisposable
{
    private const string Map = "proving-ground";

    private readonly Battlefield _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    /// <summary>This test is slow, because only many rounds reveal a leak.</summary>
    [Fact]
    public void Ten_rounds_through_both_editors_and_a_battle_leave_nothing_behind()
    {
        var visits = new List<ResourceCounts>();
        for (int round = 0; round < 10; round++)
        {
            BuildMap();
            _field.Leave();
            FightCampaign();
            _field.Leave();
            // Every count has to start from the same state: a loaded garage vehicle and one more
            // second of play. A vehicle that is still loading would make two rounds differ without
            // any leak.
            Game.RunUntil(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 60);
            Game.Run(1);
            visits.Add(ResourceCounts.Take(Game, []));
        }

        Assert.Empty(Game.Errors);
        Assert.DoesNotContain(ResourceCounts.WhatGrows(visits), static growth => !growth.StartsWith(ResourceCounts.Process));
    }

    private void BuildMap()
    {
        var mode = new MapDIYGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.MAP_WORKSHOP_UI), atMostSeconds: 40);
        foreach (string item in (string[])["Meadow", "Church", "RedStart"])
            Assert.True(Game.ResultOf(mode.PlaceAsync(MapHome.Item(item), default, default, Vector3.One)).Ok);
    }

    private void FightCampaign()
    {
        var mode = new HistoricalGameMode();
        Game.EnterEditor(mode, Map);
        mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(mode.CurPreset.Get().vehiclePresets, ["is3"], TeamManager.Team.red));
        mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(mode.CurPreset.Get().vehiclePresets, ["is3"], TeamManager.Team.blue));
        PutPlaces(mode);
        Game.StartBattle(mode);
        // Each team got one vehicle, so one player other than the local one is expected, and
        // Single throws if there are none or several. Killing that player decides the battle.
        BattleSteps.Players.Single(static player => !player.IsLocalPlayer()).Kill();
        Game.Run(1);
        Assert.True(GameModeManager.Instance.IsBattleResulted);
    }

    /// <summary>Adds markers of every kind, and selects the last one.</summary>
    private void PutPlaces(HistoricalGameMode mode)
    {
        // The context belongs to the open editor screen, so this has to run after EnterEditor and
        // before StartBattle.
        HistoricalCampaignEditorContext context = ((HistoricalGameModeUICtrl)PlayerHands.Part<HistoricalCampaignSceneUIComponent>().RootUI).EditorContext!;
        context.SetAdvancedView(true);
        foreach (CampaignSceneObjectType type in Enum.GetValues<CampaignSceneObjectType>())
        {
            CampaignSceneObjectDefinition place = CampaignDocumentUtility.CreateSceneObject(type, "Place");
            context.Execute(new CampaignAddSceneObjectCommand(mode.CurCampaign.Get(), place));
            context.SelectSceneObject(place);
        }

        Game.Run(0.2f);
    }
}
