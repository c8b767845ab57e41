namespace Vantrel.Core;

// The player's money, experience and records.
public sealed partial class AchievementManager
{
    /// <summary>The coins that replace a debt.</summary>
    private const int CoinsAfterDebt = 1500;

    /// <summary>Adds money. If a script passes a negative amount, the player is asked first.</summary>
    public void AddEco(int coin, int gold) => Change((coin, gold), leastCoins: CoinsAfterDebt);

    /// <summary>Applies the coins won or lost in a battle, also in one that a script has ended.</summary>
    internal void ApplyBattleCoins(int coin) => Apply((coin, 0), leastCoins: CoinsAfterDebt);

    public (int Coin, int Gold) GetEco() => (_file.Record.coin, _file.Record.gold);

    /// <inheritdoc cref="AddEco"/>
    public void EarnEco((int Coin, int Gold) amount) => Change(amount, leastCoins: null);

    /// <summary>Does not check whether the player can pay. If a script spends money, the player is asked first.</summary>
    public void SpendEco((int Coin, int Gold) amount) => EarnEco((-amount.Coin, -amount.Gold));

    public int GetVehicleExp(string vehicleGuid) => _file.Record.vehicleExpList_v2.Find(vehicle => vehicle.vehicleGuid == vehicleGuid)?.exp ?? 0;

    public void AddVehicleExp(int exp, string vehicleGuid)
    {
        VehicleExp one = GetOrAdd(_file.Record.vehicleExpList_v2, vehicle => vehicle.vehicleGuid == vehicleGuid, () => new VehicleExp { vehicleGuid = vehicleGuid }, () => IsVehicle(vehicleGuid));
        one.exp = AchievementData.Sum(one.exp, LuaOwner.Current is null ? exp : Math.Max(0, exp));   // scripts can only add experience
        SaveStorage();
    }

    /// <summary>Applies a change of money. If a script takes money away, the player is asked first.</summary>
    /// <param name="leastCoins">The coins that replace a debt; null if debts may stay.</param>
    private void Change((int Coin, int Gold) by, int? leastCoins)
    {
        if (by is { Coin: >= 0, Gold: >= 0 })
            Apply(by, leastCoins);
        else
            PlayerConfirmation.Ask(LocalizationManager.Format("GiveUpCoins", Math.Max(0, -(long)by.Coin), Math.Max(0, -(long)by.Gold)), () => Apply(by, leastCoins));
    }

    private void Apply((int Coin, int Gold) by, int? leastCoins)
    {
        AchievementData data = _file.Record;
        (data.coin, data.gold) = (AchievementData.Sum(data.coin, by.Coin), AchievementData.Sum(data.gold, by.Gold));
        if (data.coin < 0 && leastCoins is { } least)
            data.coin = least;
        SaveStorage();
    }

    [AsksPlayer("BattleStats")]
    public void AddCommonBattleResult(BattleResult result)
    {
        _career.Record.Add(result);
        _file.Record.battleResultData_v2.Add(result);
        _file.Record.SumUpLives();
        SaveStorage();
    }

    /// <summary>Results of the player's latest lives, the oldest first.</summary>
    public List<BattleResult> GetBattleResult() => _file.Record.battleResultData_v2;

    /// <summary>What the player did with each vehicle, in all lives.</summary>
    public List<VehicleFigures> GetVehicleFigures() => _career.Record.vehicles;
    public int GetWinCount() => _file.Record.winCount;
    public int GetMaxWinStreak() => _file.Record.maxWinStreak;
    public int GetLoginDays() => _file.Record.loginDays;

    public double GetTotalPlayedTimeInMileSecond() => _file.Record.totalPlayTime * 1000;

    [AsksPlayer("ProfilePlaytime")]
    public void SetTotalPlayedTimeInMileSecond(double milliseconds) => _file.Record.totalPlayTime = milliseconds / 1000;

    /// <summary>The player says that he follows the game on "Bili" or "MP".</summary>
    [AsksPlayer("AvatarSettings")]
    public void ApplyPlatformFollowed(string platform)
    {
        if (platform == "Bili")
            _file.Record.isBiliFollower = true;
        else if (platform == "MP")
            _file.Record.isMPFollower = true;
        SaveStorage();
    }

    public bool IsPlatformFolowed(string platform) => platform switch
    {
        "Bili" => _file.Record.isBiliFollower,
        "MP" => _file.Record.isMPFollower,
        _ => true
    };
}
