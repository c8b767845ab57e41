/*
 * Checks the rules of the roguelike mode by calling its parts directly: wave size and rank, wave
 * phases, score and levels, card weights and offers, the choice timeout and card texts. The
 * objects report through callbacks, which the tests replace with small lambdas that record what
 * happened. Time passes only through explicit calls to Tick, so the order of Tick and
 * notifications decides the outcome.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Xunit;

namespace Vantrel.Tests.GameMode;

/// <summary>Waves, points and cards without a battle.</summary>
public sealed class WaveRulesTests : ModeTests
{
    private static IReadOnlyList<RoguelikeBuffDefinition> Cards => RoguelikeBuffCatalog.GetAll();

    /// <summary>
    /// The two later Normal rows expect the same 15 enemies of rank 8, so growth has to stop by
    /// wave 13.
    /// </summary>
    [Theory]
    [InlineData(RoguelikeDifficulty.Normal, 1, 3, 2)]
    [InlineData(RoguelikeDifficulty.Normal, 13, 15, 8)]
    [InlineData(RoguelikeDifficulty.Normal, 20, 15, 8)]
    [InlineData(RoguelikeDifficulty.Easy, 2, 2, 1)]
    [InlineData(RoguelikeDifficulty.Easy, 5, 5, 2)]
    [InlineData(RoguelikeDifficulty.Hard, 4, 8, 4)]
    public void Waves_grow_in_number_and_rank(RoguelikeDifficulty difficulty, int wave, int enemies, int rank)
    {
        // The callbacks may be null here because the test asks for the two calculations without
        // beginning a wave.
        var waves = new RoguelikeWaveSystem(RoguelikeWaveConfig.FromDifficulty(difficulty, playerRank: 6, isEndless: false), null!, null!, null!);
        Assert.Equal((enemies, rank), (waves.CalcEnemyCount(wave), waves.CalcEnemyRank(wave)));
    }

    [Fact]
    public void The_ranks_that_the_first_tanks_meet_all_have_vehicles()
    {
        for (int rank = 1; rank <= 9; rank++)
            Assert.NotEmpty(VehicleAPI.GetFilteredBotVehicles(rank, rank + 1, allowArtillery: false, VehicleInfo.Type.Ground).ExceptBy(Roster.Boats, static info => info.GetLoadGUID()));
    }

    [Fact]
    public void A_large_wave_comes_in_phases_with_the_boss_in_the_first()
    {
        var story = new List<string>();
        RoguelikeWaveSystem waves = null!;
        int alive = 0;
        // The spawn lambda uses the variable that this statement assigns, hence the null
        // declaration first. It fills alive up to count and reports each enemy as queued; the loop
        // below empties it again, which lets the next phase come.
        waves = new RoguelikeWaveSystem(RoguelikeWaveConfig.FromDifficulty(RoguelikeDifficulty.Hard, 6, isEndless: true), () => { }, (count, _, isBoss) =>
        {
            story.Add($"{count}{(isBoss ? " with boss" : "")}");
            for (; alive < count; alive++)
                waves.NotifyEnemyQueued();
        }, () => story.Add("cleared"));

        waves.Begin(12);
        for (int phase = 1; phase <= 3; phase++)
        {
            waves.Tick(10);
            Assert.Equal(phase, story.Count);
            for (; alive > 0; alive--)
                waves.NotifyEnemyDestroyed();
            waves.Tick(2.5f);
        }

        // After Stop, even a requested next wave and 1000 seconds must add nothing to the story.
        // The 20 enemies came as 7 + 7 + 6.
        waves.Stop();
        waves.AdvanceToNextWaveDelayed();
        waves.Tick(1000);
        Assert.Equal(["7 with boss", "7", "6", "cleared"], story);
    }

    [Fact]
    public void Points_are_multiplied_and_each_level_is_owed_one_choice()
    {
        var score = new RoguelikeScoreSystem(new RoguelikeWaveConfig { ScoreMultiplier = 1.5f }, () => { });
        score.Add(15);
        score.Add(25);
        // 15 × 1.5 = 22.5 and 25 × 1.5 = 37.5; the expected parts are these halves rounded to the
        // even number, 60 together.
        Assert.Equal(22 + 38, score.Score);
        score.Add(1500);
        // The tuple is evaluated from left to right, so the third attempt meets an empty stock of
        // rewards.
        Assert.Equal((2, true, true, false), (score.Level, score.TryConsumePendingReward(), score.TryConsumePendingReward(), score.TryConsumePendingReward()));
    }

    [Theory]
    [InlineData(5, 60, 30, 10)]
    [InlineData(6, 50, 35, 15)]
    [InlineData(30, 40, 40, 20)]
    public void Weights_count_for_each_card(int wave, int common, int rare, int epic)
    {
        const int picks = 10_000;
        // A rarity's share is its number of cards times its weight, indexed by the enum value. In
        // wave 5 that is 600, 360 and 100 of 1060, or about 0.57, 0.34 and 0.09.
        float[] shares = [10 * common, 12 * rare, 10 * epic];
        foreach ((RoguelikeBuffRarity rarity, int count) in Enumerable.Range(0, picks).CountBy(_ => RoguelikeBuffPool.PickWeighted(Cards, RoguelikeBuffPool.GetRarityWeights(wave)).Rarity))
            Assert.Equal(shares[(int)rarity] / shares.Sum(), (float)count / picks, 0.015f);
    }

    [Fact]
    public void Offers_are_varied_keep_their_promise_of_an_epic_card_and_do_not_repeat_what_is_unique()
    {
        var pool = new RoguelikeBuffPool(Cards);
        pool.MarkAcquired(Cards.Single(static card => card.Id == "X05"));
        int withoutEpic = 0, longestWait = 0;
        for (int i = 0; i < 2000; i++)
        {
            List<RoguelikeBuffDefinition> offer = pool.SelectBuffs(1);
            Assert.Equal(3, offer.Distinct().Count());
            Assert.True(offer.DistinctBy(static card => card.Category).Count() > 1);
            Assert.DoesNotContain(offer, static card => card.Id == "X05");
            Assert.DoesNotContain(offer[..2], static card => card.IsCrewSkill);
            withoutEpic = offer.Exists(static card => card.Rarity == RoguelikeBuffRarity.Epic) ? 0 : withoutEpic + 1;
            longestWait = Math.Max(longestWait, withoutEpic);
        }

        // Equality checks both sides: five offers in a row without an epic card do occur, and a
        // sixth does not.
        Assert.Equal(5, longestWait);
    }

    [Theory]
    [InlineData(null, 0)]
    [InlineData(2, 2)]
    public void When_time_is_up_the_marked_card_is_taken_or_else_the_first(int? marked, int taken)
    {
        RoguelikeBuffDefinition? got = null;
        var flow = new RoguelikeSelectionFlow(choice => got = choice.Buff);
        flow.OfferBuffs([.. Cards.Take(3)], wave: 1);
        if (marked is { } card)
            flow.Select(card);
        flow.Tick(RoguelikeConst.BuffSelectionTimeoutSeconds + 0.1f);
        Assert.Same(Cards[taken], got);
    }

    [Theory]
    [InlineData("F02", "Reload time II", "Reload time -18%")]
    [InlineData("F08", "Damage II", "Damage +22%")]
    [InlineData("X05", "Score II", "Score ×2")]
    [InlineData("X12", "Allies III", "Allies +3")]
    public void A_card_says_what_it_does(string id, string name, string description)
    {
        RoguelikeBuffDefinition card = Cards.Single(card => card.Id == id);
        Assert.Equal((name, description), (card.GetDisplayName(), card.GetDescription()));
    }
}
