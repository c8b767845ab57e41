namespace Vantrel.Core.GameMode.Campaign;

/// <summary>State of the battle that objectives depend on.</summary>
public sealed class CampaignWorldState
{
    // Number of red and blue units in each area, and the team that holds each point, by index of the scene object in the plan.
    private int[] _redAreaOccupants = [], _blueAreaOccupants = [];
    private TeamManager.Team[] _captureOwners = [];

    // Number of living units in each group, whether the group has spawned, and its team, by index of the group in the plan.
    private int[] _forceAliveCounts = [];
    private bool[] _spawnedForces = [];
    private TeamManager.Team[] _forceTeams = [];

    private int _redInitialAlive, _blueInitialAlive;

    /// <summary>Number of initial vehicles that are waiting to spawn. Until it is 0, no side counts as eliminated.</summary>
    private int _pendingInitialSpawns;

    /// <summary>True when all initial vehicles have been requested.</summary>
    private bool _areInitialSpawnsSealed;

    public static TeamManager.Team GetOpponent(TeamManager.Team team) => team == TeamManager.Team.red ? TeamManager.Team.blue : TeamManager.Team.red;

    public void Reset(CampaignRuntimePlan plan)
    {
        Reset(plan.SceneObjects.Length, plan.Reinforcements.Length);
        _forceTeams = Array.ConvertAll(plan.Reinforcements, static force => force.Data.ownerTeam);
    }

    public void Clear() => Reset(0, 0);

    public void BeginInitialSpawn() => _pendingInitialSpawns++;

    /// <param name="team">Team of the vehicle.</param>
    /// <param name="spawned">False if the vehicle could not spawn.</param>
    public void EndInitialSpawn(TeamManager.Team team, bool spawned)
    {
        _pendingInitialSpawns = Math.Max(_pendingInitialSpawns - 1, 0);
        if (spawned)
            ChangeInitialVehicleCount(team, 1);
    }

    public void ChangeInitialVehicleCount(TeamManager.Team team, int change)
    {
        if (team == TeamManager.Team.red)
            _redInitialAlive = Math.Max(_redInitialAlive + change, 0);
        else if (team == TeamManager.Team.blue)
            _blueInitialAlive = Math.Max(_blueInitialAlive + change, 0);
    }

    public void RemoveInitialVehicle(TeamManager.Team team) => ChangeInitialVehicleCount(team, -1);

    public void SealInitialSpawns() => _areInitialSpawnsSealed = true;

    public void EnterArea(int index, TeamManager.Team team)
    {
        if (GetAreaOccupants(team) is { } occupants)
            occupants[index]++;
    }

    public void ExitArea(int index, TeamManager.Team team)
    {
        if (GetAreaOccupants(team) is { } occupants)
            occupants[index] = Math.Max(occupants[index] - 1, 0);
    }

    /// <summary>Number of units of a team in each area; null for other teams.</summary>
    public int[]? GetAreaOccupants(TeamManager.Team team) => team switch
    {
        TeamManager.Team.red => _redAreaOccupants,
        TeamManager.Team.blue => _blueAreaOccupants,
        _ => null
    };

    public void SetCaptureOwner(int index, TeamManager.Team team) => _captureOwners[index] = team;

    /// <summary>Adds the vehicles of a spawned group. A group can spawn more than once.</summary>
    public void SpawnForce(int forceIndex, int vehicleCount)
    {
        _spawnedForces[forceIndex] = true;
        _forceAliveCounts[forceIndex] += vehicleCount;
    }

    public void RemoveForceVehicle(int forceIndex) => _forceAliveCounts[forceIndex] = Math.Max(_forceAliveCounts[forceIndex] - 1, 0);

    public bool IsPlayerDefeated(TeamManager.Team playerTeam) => AreInitialForcesEliminated(playerTeam);

    public bool AreInitialForcesEliminated(TeamManager.Team team) => _areInitialSpawnsSealed && _pendingInitialSpawns == 0 && team switch
    {
        TeamManager.Team.red => _redInitialAlive == 0,
        TeamManager.Team.blue => _blueInitialAlive == 0,
        _ => false
    };

    public bool IsObjectiveCompleted(CampaignObjectivePlan objective, TeamManager.Team playerTeam) => objective.ObjectiveType switch
    {
        CampaignObjectiveType.ReachArea => GetAreaOccupants(objective.OwnerTeam)?[objective.TargetIndex] > 0,
        CampaignObjectiveType.CapturePoint => _captureOwners[objective.TargetIndex] == objective.OwnerTeam,
        CampaignObjectiveType.DestroyReinforcement => _spawnedForces[objective.TargetIndex] && _forceAliveCounts[objective.TargetIndex] == 0,
        CampaignObjectiveType.EliminateEnemyInitialForces => AreInitialForcesEliminated(GetOpponent(playerTeam)),
        _ => false
    };

    /// <summary>True if the enemy would have to reach the objective, and has no units left.</summary>
    public bool IsObjectiveOutOfReach(CampaignObjectivePlan objective, TeamManager.Team playerTeam)
    {
        TeamManager.Team enemy = GetOpponent(playerTeam), doer = objective.ObjectiveType switch
        {
            CampaignObjectiveType.DestroyReinforcement => GetOpponent(_forceTeams[objective.TargetIndex]),
            CampaignObjectiveType.EliminateEnemyInitialForces => playerTeam,
            _ => objective.OwnerTeam
        };
        return doer == enemy && AreInitialForcesEliminated(enemy) && !_forceTeams.Zip(_forceAliveCounts).Any(force => force.First == enemy && force.Second > 0);
    }

    private void Reset(int places, int forces)
    {
        (_redAreaOccupants, _blueAreaOccupants, _captureOwners) = (new int[places], new int[places], new TeamManager.Team[places]);
        Array.Fill(_captureOwners, TeamManager.Team.none);
        (_forceAliveCounts, _spawnedForces) = (new int[forces], new bool[forces]);
        (_redInitialAlive, _blueInitialAlive, _pendingInitialSpawns, _areInitialSpawnsSealed) = (0, 0, 0, false);
    }
}
