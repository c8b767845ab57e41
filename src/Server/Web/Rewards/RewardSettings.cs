namespace Vantrel.Server;

/// <summary>The section <c>Rewards</c> of the settings.</summary>
public sealed class RewardSettings
{
    /// <summary>For each day on which a player looks in.</summary>
    public float TokensPerCheckIn { get; set; } = 0.1f;

    /// <summary>Whoever has as many earns no more.</summary>
    public float MostTokens { get; set; } = 10;
}
