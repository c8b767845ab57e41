/*
 * Checks a campaign and then copies it into the game's data. Build reads the record only to test
 * it, lets Check look up the ids it refers to, and writes the source bytes unchanged if both
 * succeed.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.ContentBuilder;

/// <summary>A campaign that new players find among the saved ones. Its references are checked here, its vehicles by the tests.</summary>
public sealed class CampaignJob(string file) : ContentJob
{
    public override string Name => $"campaigns/{Path.GetFileNameWithoutExtension(file)}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        byte[] json = File.ReadAllBytes(file);
        try
        {
            Check(RecordJson.Read<CommonData.HistoricalPreset>(json).campaign);
        }
        catch (BadDataException e)
        {
            // Reading errors do not name the source, so they are wrapped in an exception that
            // carries the file.
            throw new ContentException($"This is not a campaign: {e.Message}", file);
        }

        output.Write($"data/Campaigns/{Path.GetFileName(file)}", json);
    }

    private void Check(CampaignDocument campaign)
    {
        // Places and groups share one set, so a reference may name either kind, whichever field it
        // stands in.
        HashSet<string> known = [.. campaign.sceneObjects.Select(static place => place.objectId), .. campaign.reinforcements.Select(static group => group.groupId)];
        IEnumerable<string> wanted =
        [
            .. campaign.reinforcements.Select(static group => group.data.spawnObjectId), .. campaign.stages.Select(static stage => stage.data.objective.targetId),
            .. campaign.stages.SelectMany(static stage => stage.startActions.Concat(stage.completedActions)).Select(static action => action.data.targetId)
        ];
        // An empty id means that nothing is referred to, and passes. Only the first unknown id is
        // reported.
        if (wanted.FirstOrDefault(id => id.Length > 0 && !known.Contains(id)) is { } missing)
            throw new ContentException($"There is no place and no group \"{missing}\".", file);
    }
}
