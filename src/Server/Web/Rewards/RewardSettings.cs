namespace Vantrel.Server;

/// <summary>The section <c>Rewards</c> of the settings.</summary>
public sealed class RewardSettings
{
    /// <summary>Tokens for each daily check-in.</summary>
    public float TokensPerCheckIn { get; set; } = 0.1f;

    /// <summary>A player with this balance or more earns nothing.</summary>
    public float MostTokens { get; set; } = 10;
}
