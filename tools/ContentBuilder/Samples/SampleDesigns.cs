using Vantrel.Core.Data;
using Rule = Vantrel.Core.Data.DIYUserDefined.Rule;

namespace Vantrel.ContentBuilder;

/// <summary>Sample designs of vehicles that need parts of a package.</summary>
public static class SampleDesigns
{
    /// <summary>A Comet with a larger gun than the real tank ever had.</summary>
    public static DIYUserDefined Guardsman()
    {
        var draft = new DesignDraft("Guardsman");
        Rule hull = draft.Add(PartRecords.GuidOf("comet/hull"), isMain: true), turret = draft.Add(PartRecords.GuidOf("comet/turret"), hull, isMain: true);
        draft.Add(PartRecords.GuidOf("tiger_e/gun"), turret, isMain: true);
        draft.Add(PartRecords.GuidOf("item/stowage"), hull, slot: 1, at: new Vector3(0.5f, 0, 0));
        draft.Add(PartRecords.GuidOf("item/antenna"), turret, slot: 1, at: new Vector3(0.6f, -0.36f, -1.1f));
        return draft.Design;
    }
}
