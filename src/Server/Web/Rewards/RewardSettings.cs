namespace Vantrel.Server;

/// <summary>The section <c>Rewards</c> of the settings.</summary>
public sealed class RewardSettings
{
    /// <summary>For each daily check-in.</summary>
    public float TokensPerCheckIn { get; set; } = 0.1f;

    /// <summary>Balance from which on a player earns no more.</summary>
    public float MostTokens { get; set; } = 10;
}
