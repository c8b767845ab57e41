/*
 * Composes five example vehicles for ExampleDesignsJob to write out. Every vehicle's method starts
 * a DesignDraft, adds a first rule without a parent, and passes the rules it gets back to later
 * calls as the carriers of further parts. Of and Item turn names into the GUIDs of catalogue
 * parts, while Lying and Standing model bodies that a rule holds as binary data. A carrier must be
 * added before what it carries. The GUID of a rule comes from the count of rules before it, so a
 * rule put in between changes the GUIDs of those after it.
 */
using System.Text.Json.Nodes;
using Vantrel.Core.Data;
using static Vantrel.ContentBuilder.DesignDraft;
using Rule = Vantrel.Core.Data.DIYUserDefined.Rule;

namespace Vantrel.ContentBuilder;

/// <summary>Example vehicles, each of which shows other features of the workshop.</summary>
public static class ExampleDesigns
{
    public static DIYUserDefined[] All() => [Mongrel(), Anvil(), Wasp(), Twins(), Smuggler()];

    /// <summary>A tank from parts of three others, and scrap.</summary>
    private static DIYUserDefined Mongrel()
    {
        var draft = new DesignDraft("Mongrel");
        Rule hull = draft.Add(Of("panther_g", "hull"), isMain: true), turret = draft.Add(Of("t34_85", "turret"), hull, isMain: true);
        draft.Add(Of("tiger_e", "gun"), turret, isMain: true);
        draft.Add(Item("antenna"), turret, slot: 1, new Vector3(-0.7f, -0.36f, -0.8f));
        draft.Add(Item("stowage"), hull, slot: 1, new Vector3(0.55f, 0, 0));
        draft.Add(Item("drum"), hull, slot: 1, new Vector3(-0.55f, 0, 0));
        return draft.Design;
    }

    /// <summary>
    /// A body modelled by hand, on a running gear whose wheels overlap. A hidden turret from the catalogue carries and rotates the modelled one.
    /// </summary>
    private static DIYUserDefined Anvil()
    {
        var draft = new DesignDraft("Anvil");
        Rule gear = draft.Add(ChassisJob.Guid, isMain: true, values: new JsonObject
        {
            ["roadWheelNumber"] = On(8),
            ["roadWheelRadius"] = On(0.38f),
            ["roadWheelInterleaved"] = Switch(true),
            ["roadWheelInterleaveOverlap"] = On(0.42f),
            ["roadWheelPresetIndex"] = On(1),
            ["enableSupportWheel"] = Switch(false)
        });
        // The top of this outline lies at 0.62, so Bevelled draws in the corners there and leaves
        // those at 0.4 and 0.1. The turret, the stowage and the drum are set at the same height.
        draft.AddBody(Lying([new(-2.6f, 0.1f), new(-2.7f, 0.4f), new(-2.4f, 0.62f), new(1.25f, 0.62f), new(2.4f, 0.1f)], width: 3, narrowing: 0.82f), armour: 80, gear);

        Rule turret = draft.Add(Of("t34_85", "turret"), gear, at: new Vector3(0, 0.62f, 0.1f), isMain: true, values: new JsonObject
        {
            ["turretVisiblity"] = Switch(false),
            ["isHitBoxEnabled"] = Switch(false)
        });
        draft.Add(Of("pz4_h", "gun"), turret, isMain: true);
        Rule body = draft.AddBody(Standing([new(-0.8f, -1.5f), new(-1.1f, -0.3f), new(-0.62f, 0.95f), new(0.62f, 0.95f), new(1.1f, -0.3f),
            new(0.8f, -1.5f)], height: 0.72f, narrowing: 0.8f), armour: 100, turret, slot: 1, new Vector3(0, -0.62f, 0));
        draft.Add(MeshPartsJob.Cylinder, body, at: new Vector3(-0.35f, -0.66f, -0.5f), size: new Vector3(0.62f, 0.22f, 0.62f));
        draft.Add(Item("antenna"), body, at: new Vector3(0.5f, -0.64f, -0.9f));
        draft.Add(Item("stowage"), gear, at: new Vector3(0.6f, 0.62f, -1.75f));
        draft.Add(Item("drum"), gear, at: new Vector3(-0.6f, 0.62f, -1.75f));
        foreach (float side in new[] { -1.52f, 1.52f })
        {
            // Runs through -1.9, -0.68, 0.54 and 1.76, so four skirts hang on a side. A skirt is
            // 1.2 long, which leaves a gap of 0.02 between neighbours.
            for (float forward = -1.9f; forward < 2; forward += 1.22f)
                draft.Add(Item("skirt"), gear, at: new Vector3(side, -0.12f, forward));
        }

        return draft.Design;
    }

    /// <summary>A car on six tyres that steers with four of them, and fires missiles.</summary>
    private static DIYUserDefined Wasp()
    {
        var draft = new DesignDraft("Wasp");
        Rule gear = draft.Add(ChassisJob.Guid, isMain: true, values: new JsonObject
        {
            ["trackEnable"] = Switch(false),
            ["tirePresetIndex"] = On(3),
            ["tireProperties"] = new JsonArray(Tyre(1.75f, steers: 28), Tyre(0.35f, steers: 14), Tyre(-1.6f)),
            ["mass"] = On(9000),
            ["engineTorque"] = On(2600)
        });
        draft.Add(MeshPartsJob.Box, gear, at: new Vector3(0, 0.22f, -0.5f), size: new Vector3(2.5f, 0.9f, 6.6f));
        draft.Add(MeshPartsJob.Wedge, gear, at: new Vector3(0, -0.005f, 1.65f), size: new Vector3(2, 0.45f, 1));
        draft.Add(Item("searchlight"), gear, at: new Vector3(0.7f, 0.45f, 0.95f));
        draft.Add(Item("stowage"), gear, at: new Vector3(0.6f, 0.45f, -1.6f));
        Rule turret = draft.Add(Of("m901", "turret"), gear, at: new Vector3(0, 0.45f, -0.6f), isMain: true);
        draft.Add(Of("m901", "gun"), turret, isMain: true);
        return draft.Design;

        // Without an angle, steering is switched off: the entry at -1.6 stays straight, while
        // those at 1.75 and 0.35 get 28 and 14. X is the same for the three entries, which differ
        // in Z.
        static JsonObject Tyre(float forward, float steers = 0) => new()
        {
            ["isSteerable"] = Switch(steers > 0),
            ["maxSteerAngle"] = On(steers),
            ["radius"] = On(0.52f),
            ["width"] = On(0.3f),
            ["position"] = On(new JsonObject { ["x"] = 1.2f, ["y"] = 0, ["z"] = forward })
        };
    }

    /// <summary>Two turrets that aim at the same target, and a trailer.</summary>
    private static DIYUserDefined Twins()
    {
        var draft = new DesignDraft("Twins");
        Rule hull = draft.Add(Of("tiger_e", "hull"), isMain: true), turret = draft.Add(Of("tiger_e", "turret"), hull, at: new Vector3(0, 0, -0.75f), isMain: true);
        draft.Add(Of("tiger_e", "gun"), turret, isMain: true);
        // Not marked as main, unlike the larger turret and its gun. That turret is moved back to
        // -0.75, which puts the two 2 apart along Z.
        Rule small = draft.Add(Of("m5a1", "turret"), hull, at: new Vector3(0.55f, 0, 1.25f), size: new Vector3(0.8f));
        draft.Add(Of("m5a1", "gun"), small);
        // The trailer has its origin on the ground, so the offset reaches down from the slot of
        // the hull. Its own slot is on top of its box, where the stowage goes.
        Rule trailer = draft.Add(Item("trailer"), hull, at: new Vector3(0, -1.78f, -3.5f));
        draft.Add(Item("stowage"), trailer);
        return draft.Design;
    }

    /// <summary>A vehicle whose body comes from a model file, with plates and a crew of its own.</summary>
    private static DIYUserDefined Smuggler()
    {
        var draft = new DesignDraft("Smuggler");
        Rule gear = draft.Add(ChassisJob.Guid, isMain: true, values: new JsonObject { ["roadWheelPresetIndex"] = On(2), ["trackPresetIndex"] = On(2) });
        // The bytes of the model travel in the rule itself. As with the bodies of Anvil, such a
        // buffer makes the job leave the design out of the garage.
        draft.Add(MeshPartsJob.Model, gear, values: new JsonObject { ["modelPath"] = new JsonObject { ["value"] = "smuggler.glb" } }).SetCustomBuffer(ExampleModel.Write());
        Rule turret = draft.Add(Of("ru251", "turret"), gear, at: new Vector3(0, 0.6f, 0.2f), isMain: true);
        draft.Add(Of("ru251", "gun"), turret, isMain: true);
        return draft.Design;
    }

    /// <summary>
    /// Nothing here checks that a part exists, so the text must equal the one from which the part
    /// got its GUID. ItemPartsJob uses "item/" and the Id: a changed Id there must change here too.
    /// </summary>
    private static string Of(string vehicle, string part) => PartRecords.GuidOf($"{vehicle}/{part}");
    private static string Item(string item) => PartRecords.GuidOf($"item/{item}");

    /// <summary>A solid from its outline as seen from above.</summary>
    private static PolyMesh Standing(Vector2[] outline, float height, float narrowing) => Bevelled(PolyMesh.Prism(outline, height), corner => corner, narrowing);

    /// <summary>A solid from its outline as seen from the side: forward, up.</summary>
    private static PolyMesh Lying(Vector2[] outline, float width, float narrowing) =>
        Bevelled(PolyMesh.Prism(outline, width), static corner => new Vector3(corner.Y, corner.Z, corner.X), narrowing);

    /// <summary>
    /// Turns the prism until Y is up, narrows its top and bevels its edges, changing the given
    /// shape. The turn comes first because the top is found by Y. Lying moves the axes round in a
    /// circle (X to Z, Z to Y, Y to X), which is a rotation and no mirror image, so faces keep
    /// their winding.
    /// </summary>
    private static PolyMesh Bevelled(PolyMesh shape, Func<Vector3, Vector3> turn, float narrowing)
    {
        Vector3[] corners = [.. shape.Positions.Select(turn)];
        float top = corners.Max(static corner => corner.Y);
        // Corners less than 0.01 below the highest count as top, which allows for rounding. With
        // 0.82, a corner at X = 1.5 moves to 1.23.
        shape.SetPositions([.. corners.Select(corner => corner.Y > top - 0.01f ? corner * new Vector3(narrowing, 1, 1) : corner)]);
        shape.Weld();
        // Neighbouring faces share an edge, hence Distinct. ToArray ends the query before Bevel
        // changes the faces that it reads.
        shape.Bevel(shape.Faces.SelectMany(shape.EdgesOf).Distinct().ToArray(), 0.025f);
        return shape;
    }
}
