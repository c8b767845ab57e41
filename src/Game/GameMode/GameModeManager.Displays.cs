namespace Vantrel.Core;

// Messages from game modes to the battle HUD, and questions to the player.
public sealed partial class GameModeManager
{
    /// <summary>Asks the player to choose a vehicle, unless that question is already open.</summary>
    /// <param name="isForcePick">Whether the player must choose a vehicle to go on.</param>
    public static void ShowPickVehicleUI(bool isForcePick)
    {
        if (!UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL))
            ShowPickVehicleUIWithList(isForcePick, null);
    }

    /// <summary>Lets the player choose from these vehicles, or from all suitable ones if the list is null or empty.</summary>
    /// <param name="isForcePick">Whether the player must choose a vehicle to go on.</param>
    public static void ShowPickVehicleUIWithList(bool isForcePick, List<VehicleInfo>? vehicleList) =>
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.VEHICLE_PICK_PANEL, screen => ((IVehiclePickScreen)screen).Show(isForcePick, vehicleList));

    /// <summary>Shows the two scores, and sets those that would fill their bars.</summary>
    public static void UpdateScore(int friendTeamScore, int enemyTeamScore, int totalFriendTeamScore, int totalEnemyTeamScore)
    {
        GameModeUpdateGameScoreEvent score = RecyclableVtrEvent.Get<GameModeUpdateGameScoreEvent>();
        score.FriendTeamScore = friendTeamScore;
        score.EnemyTeamScore = enemyTeamScore;
        score.TotalFriendTeamScore = totalFriendTeamScore;
        score.TotalEnemyTeamScore = totalEnemyTeamScore;
        VtrEventManager.DispatchEvent(score);
    }

    /// <summary>Shows or hides the score.</summary>
    public static void ToggleScore(bool isShownScore) => VtrEventManager.DispatchEvent(new ModeToggleScoreEvent { IsShownScore = isShownScore });

    /// <summary>Counts down on the screen, then calls back. Title and description are text keys or finished texts.</summary>
    public static void EnableCountDown(int seconds, string titleKey, string descriptionKey, Action? callback) =>
        VtrEventManager.DispatchEvent(new ModeCountDownEvent { CountDown = seconds, CountDownTitle = titleKey, CountDownDescription = descriptionKey, Callback = callback });
}
