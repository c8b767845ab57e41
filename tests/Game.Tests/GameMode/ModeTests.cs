using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.GameMode;

/// <summary>A game for tests of modes. Records results and scores, and must end without an error in its log.</summary>
public abstract class ModeTests : IDisposable
{
    protected ModeTests()
    {
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);
        VtrEventManager.AddListener<GameModeUpdateGameScoreEvent>(Note);
    }

    internal Battlefield Field { get; } = new();
    protected HeadlessGame Game => Field.Game;

    /// <summary>True for each victory, false for each defeat.</summary>
    protected List<bool> Results { get; } = [];
    protected (int Friends, int Enemies) Score { get; private set; }

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        VtrEventManager.RemoveListener<GameModeUpdateGameScoreEvent>(Note);
        Field.EndWithoutErrors(Game);
    }

    /// <summary>A fight on a certain map, in place of the form's random choice.</summary>
    protected T FightOn<T>(string map, T mode) where T : BaseGameMode
    {
        BattleSteps.ChooseMap(map).isForPractice = false;
        return Game.Fight(mode);
    }

    private void Note(ModeShowVictoryOrDefeatEvent result) => Results.Add(result.IsVictory);
    private void Note(GameModeUpdateGameScoreEvent score) => Score = (score.FriendTeamScore, score.EnemyTeamScore);
}
