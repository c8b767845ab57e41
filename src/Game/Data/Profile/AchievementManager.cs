using System.Globalization;

namespace Vantrel.Core;

/// <summary>The player's progress: money, experience, commanders, and the counts that titles are given for.</summary>
[LuaApi]
public sealed partial class AchievementManager : IManager<AchievementManager>
{
    private PlayerFile<AchievementData> _file = null!;
    private PlayerFile<CareerData> _career = null!;
    private bool _isSaveScheduled;

    /// <summary>Time on the clock of <see cref="BattleCountingRules"/> up to which the playing time has been added to the file.</summary>
    private double _countedPlayTime;

    [NotForLua]
    public static string Storage => Path.Combine(GamePaths.Saves, "achievements.json");

    /// <summary>Asks for a save in the next frame.</summary>
    public void SaveStorage()
    {
        if (_isSaveScheduled)
            return;

        _isSaveScheduled = true;
        SaveNextFrame().Forget("Saving the achievements");
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _file = new PlayerFile<AchievementData>(Storage);
        _career = new PlayerFile<CareerData>(Path.Combine(GamePaths.Saves, "career.json"));
        CarryOver();
        if (_file.Record.guid.Length > 0)
            return;

        _file.Record.guid = GetType().Module.ModuleVersionId.ToString();
        _file.Record.version = GameDataManager.LocalDisplayVersion;
    }

    /// <summary>Migrates data of older games. Each step is written to the disk before the next one deletes anything.</summary>
    private void CarryOver()
    {
        if ((_career.IsNew || !_career.Record.Includes(_file.Record.battleResultData_v2)) && _file.Record.RestoreFrom(PlayerFile<AchievementData>.ReadSetAside(Storage)))
            _file.SaveNow();
        _career.Record.AddMissingLives(_file.Record.battleResultData_v2);
        _career.SaveNow();
        _file.Record.SumUpLives();
    }

    protected override void OnFirstFrame()
    {
        RepairGold();
        CountLoginDay();
        Listen<ModeShowVictoryOrDefeatEvent>(OnBattleEnd);
    }

    /// <summary>Also saves the result of a battle that is still going on.</summary>
    protected override void OnApplicationWillQuit()
    {
        if (GameModeManager.HasActiveGameMode)
            GameModeManager.Instance.SaveLastResult();
        base.OnApplicationWillQuit();

        // Do not add the playing time in the first minute, so that unchanged files are not written: a player who has started the game twice
        // soon closes the first window, and if that wrote the files, the second game could no longer save anything.
        if (BattleCountingRules.Now >= 60)
            AddPlayTime();
        _career.SaveNow();
        _file.SaveNow();
    }

    private async Task SaveNextFrame()
    {
        await Frame.Next(Object.Token);
        _isSaveScheduled = false;
        AddPlayTime();
        VtrEventManager.FastDispatchEvent<ProfileSavedEvent>();
        await _career.Save();
        await _file.Save();
        GameLog.Info(LogModule.System, "SaveStorage");
    }

    private void AddPlayTime()
    {
        _file.Record.totalPlayTime += BattleCountingRules.Now - _countedPlayTime;
        _countedPlayTime = BattleCountingRules.Now;
    }

    /// <summary>Converts a negative amount of gold into coins.</summary>
    private void RepairGold()
    {
        const int coinsPerGold = 400;
        AchievementData data = _file.Record;
        if (data.gold >= 0)
            return;

        data.coin = (int)Math.Clamp(data.coin - (long)data.gold * coinsPerGold, int.MinValue, int.MaxValue);
        data.gold = 0;
        SaveStorage();
    }

    private void CountLoginDay()
    {
        string today = DateTime.UtcNow.ToLocalTime().ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        if (today == _file.Record.lastLoginDate)
            return;

        _file.Record.lastLoginDate = today;
        _file.Record.loginDays++;
        SaveStorage();
    }

    private void OnBattleEnd(ModeShowVictoryOrDefeatEvent result)
    {
        if (!BattleCountingRules.HasFought)
            return;

        AchievementData data = _file.Record;
        if (result.IsVictory)
        {
            data.winCount++;
            data.currentWinStreak++;
            data.maxWinStreak = Math.Max(data.maxWinStreak, data.currentWinStreak);
        }
        else
        {
            data.currentWinStreak = 0;
        }

        SaveStorage();
        if (AccountManager.IsHttpLoginSucceed)
            AccountManager.Instance.ReportMatchResult(new ReportMatchResultRequest { isVictory = result.IsVictory }).Forget("Reporting the end of a battle");
        if (AvatarTitleManager.IsValid)
            AvatarTitleManager.Instance.RefreshConditions();
    }
}
