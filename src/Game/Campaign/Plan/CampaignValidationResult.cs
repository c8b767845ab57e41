namespace Vantrel.Core.GameMode.Campaign;

/// <summary>The reasons why a campaign cannot be played, in the player's language.</summary>
public sealed class CampaignValidationResult
{
    private readonly List<string> _issues = [];

    public IReadOnlyList<string> Issues => _issues;
    public bool IsValid => _issues.Count == 0;

    public void AddIssue(string text) => _issues.Add(text);
}

/// <param name="Validation">The errors.</param>
/// <param name="Plan">Null if the campaign cannot be played.</param>
public sealed record CampaignCompileResult(CampaignValidationResult Validation, CampaignRuntimePlan? Plan);

public static class CampaignDocumentValidator
{
    /// <inheritdoc cref="CampaignCompiler.Compile"/>
    public static CampaignValidationResult Validate(CampaignDocument? document, bool hasInitialForces, string? refusal = null) =>
        CampaignCompiler.Compile(document, hasInitialForces, refusal).Validation;
}
