/*
 * Keeps, in the player's file, who commands each vehicle and every crew member's friendship, skin
 * and skill picks. The two sorts of record are separate lists: one keyed by vehicle, the other by
 * crew member, so progress follows the person from vehicle to vehicle. Nearly all access to the
 * second list goes through StateOf, which creates missing states. No method here asks for a save,
 * so a change is written with the next one, for example at quit.
 */
namespace Vantrel.Core;

// The commanders of vehicles, and their progress.
public sealed partial class AchievementManager
{
    [AsksPlayer("Commander")]
    public void SetCommander(string vehicleGuid, string crewGuid)
    {
        List<VehicleCommanderData> all = _file.Record.vehicleCommanderDataList;
        VehicleCommanderData? one = all.Find(vehicle => vehicle.vehicleGuid == vehicleGuid);
        if (one is null)
            all.Add(one = new VehicleCommanderData { vehicleGuid = vehicleGuid });
        // Overwrites the earlier choice, so a vehicle has one entry. An empty GUID leaves it
        // without a commander, as TryGetCommander then returns false.
        one.commanderCrewGuid = crewGuid;
    }

    /// <summary>False if nobody commands the vehicle; the GUID is empty then.</summary>
    public bool TryGetCommander(string vehicleGuid, out string crewGuid)
    {
        crewGuid = _file.Record.vehicleCommanderDataList.Find(vehicle => vehicle.vehicleGuid == vehicleGuid)?.commanderCrewGuid ?? "";
        return crewGuid.Length > 0;
    }

    public float GetCommanderFriendship(string crewGuid) => StateOf(crewGuid).friendship;

    /// <summary>Increases a commander's friendship. The commander's own factor and maximum apply; scripts cannot reduce it.</summary>
    public void AddCommanderFriendship(string crewGuid, float value)
    {
        if (!CrewManager.Instance.TryGetCrew(crewGuid, out CrewData? crew))
            return;

        CommanderState state = StateOf(crewGuid);
        // With friendship 95, value 10, factor 1.5 and maximum 100, the sum of 110 is cut to 100.
        state.friendship = Math.Clamp(state.friendship + (LuaOwner.Current is null ? value : Math.Max(0, value)) * crew.friendshipGrowCoff, 0, crew.maxFriendship);
    }

    /// <summary>Sets a commander's friendship to 0. If a script calls this, the player is asked first.</summary>
    public void ResetCommanderFriendship(string crewGuid)
    {
        if (CrewManager.Instance.TryGetCrew(crewGuid, out CrewData? crew))
            PlayerConfirmation.Ask(LocalizationManager.Format("LoseFriendship", crew.crewName.GetDisplayName()), () => StateOf(crewGuid).friendship = 0);
    }

    [AsksPlayer("Commander")]
    public void SetCommanderSkinIndex(string crewGuid, int index) => StateOf(crewGuid).skinIndex = index;

    /// <summary>
    /// Searches the list directly, so that merely asking adds no state.
    /// </summary>
    public int GetCommanderSkinIndex(string crewGuid) =>
        _file.Record.commanderStateList.Find(state => state.crewGuid == crewGuid)?.skinIndex ?? CommanderState.NoSkin;

    [AsksPlayer("Commander")]
    public void SetCommanderSkillIndex(string crewGuid, int upgradeIndex, int skillIndex) => StateOf(crewGuid).skillPickMap[upgradeIndex] = skillIndex;

    /// <summary>
    /// An upgrade without a pick gives 0, the same as a pick of skill 0.
    /// </summary>
    public int GetCommanderSkillIndex(string crewGuid, int upgradeIndex) => StateOf(crewGuid).skillPickMap.GetValueOrDefault(upgradeIndex);

    /// <summary>
    /// For a script's unknown GUID the state is not in the list, so changes to it are lost.
    /// </summary>
    private CommanderState StateOf(string crewGuid) =>
        GetOrAdd(_file.Record.commanderStateList, state => state.crewGuid == crewGuid, () => new CommanderState { crewGuid = crewGuid }, () => CrewManager.Instance.TryGetCrew(crewGuid, out _));
}
