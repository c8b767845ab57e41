namespace Vantrel.Engine;

// Reads avatar files of version 0.x. The vectors of their springs are left-handed, like ours.
public sealed partial class VrmReader
{
    /// <summary>Length of a spring's last bone, which has no child to point at.</summary>
    private const float LastBoneLength = 0.07f;

    private void ReadOldAvatar(Json avatar)
    {
        foreach (Json bone in avatar["humanoid"]["humanBones"].Items)
            AddBone(bone["bone"].Text, bone["node"]);

        // In version 0.x a shape belongs to a mesh, not to the node that shows it.
        ILookup<int, GlbNode> nodesOfMesh = _json["nodes"].Items.Index().Where(node => _nodes[node.Index] is not null)
            .ToLookup(static node => node.Item["mesh"].Index, node => _nodes[node.Index]!);
        foreach (Json face in avatar["blendShapeMaster"]["blendShapeGroups"].Items)
        {
            IEnumerable<VrmShapeBind> binds = face["binds"].Items.SelectMany(bind =>
                nodesOfMesh[bind["mesh"].Index].Take(1).Select(node => new VrmShapeBind(node, bind["index"].Index, bind["weight"].Number(100) / 100)));
            _model.Expressions.Add(new VrmExpressionInfo(NewName(face["presetName"].Text, face["name"].Text), face["isBinary"].IsTrue, [.. binds]));
        }

        Json springs = avatar["secondaryAnimation"];
        Json[] allGroups = [.. springs["colliderGroups"].Items];
        foreach (Json group in springs["boneGroups"].Items)
        {
            IEnumerable<VrmCollider> colliders = group["colliderGroups"].Items.Select(number => allGroups.ElementAtOrDefault(number.Index)).SelectMany(balls =>
                balls["colliders"].Items.Select(ball =>
                    new VrmCollider(Node(balls["node"]), ball["offset"].Vector(default), ball["offset"].Vector(default), ball["radius"].Number(0))));
            AddSpring(group["bones"].Items.SelectMany(root => OldJoints(Node(root), group)), colliders, group["center"]);
        }
    }

    private static string NewName(string preset, string name) => preset switch
    {
        "joy" => ExpressionKey.Happy,
        "sorrow" => ExpressionKey.Sad,
        "fun" => ExpressionKey.Relaxed,
        "" or "unknown" => name.ToLowerInvariant(),
        _ => preset
    };

    /// <summary>Makes springs of a node and all nodes below it. The format itself spells "stiffiness" like this.</summary>
    private static IEnumerable<VrmJoint> OldJoints(GlbNode node, Json group)
    {
        Vector3 onward = Vector3.Transform(node.Position, Quaternion.Conjugate(node.Rotation));
        Vector3 tail = node.Children.Count > 0 ? node.Children[0].Position : onward * (LastBoneLength / MathF.Max(onward.Length(), 1e-6f));
        Vector3 gravity = group["gravityDir"].Vector(-Vector3.UnitY) * group["gravityPower"].Number(0);
        var joint = new VrmJoint(node, tail, group["stiffiness"].Number(1), Math.Clamp(group["dragForce"].Number(0.4f), 0, 1), gravity, group["hitRadius"].Number(0));
        return node.Children.SelectMany(child => OldJoints(child, group)).Prepend(joint);
    }
}
