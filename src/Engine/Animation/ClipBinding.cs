/*
 * Resolves the track paths of a clip against one model once, in the constructor, so that each
 * later Apply only samples curves and writes the results. Every track that finds its target
 * becomes a part, which pairs the track with a node or a set of blend shapes. The parts keep the
 * key index found last for each curve, so a binding carries state from one Apply to the next.
 */
namespace Vantrel.Engine;

/// <summary>Binds a clip to the nodes of one model. Tracks of nodes that the model lacks are left out.</summary>
internal sealed class ClipBinding
{
    private readonly List<NodePart> _nodes = [];
    private readonly List<ShapePart> _shapes = [];

    public ClipBinding(AnimationClip clip, SceneObject model)
    {
        foreach (NodeTrack track in clip.Nodes)
        {
            if (Find(model, track.Path) is { } node)
                _nodes.Add(new NodePart(track, node));
        }

        foreach (ShapeTrack track in clip.Shapes)
        {
            // Null covers two cases: no node at the path, or a node without blend shapes.
            if (Find(model, track.Path)?.Object.Get<IBlendShapes>() is { } shapes)
                _shapes.Add(new ShapePart(track, shapes));
        }

        // A clip without tracks stays silent: 0 bound of 3 warns, but 0 of 0 or 1 of 3 does not.
        if (_nodes.Count + _shapes.Count == 0 && clip.Nodes.Length + clip.Shapes.Length > 0)
            EngineLog.Warning($"'{model.Name}' has nothing that the clip '{clip.Name}' could move.");
    }

    /// <summary>Puts the model into the clip's pose at this time, in seconds.</summary>
    public void Apply(float time)
    {
        foreach (NodePart part in _nodes)
            part.Apply(time);
        foreach (ShapePart part in _shapes)
            part.Apply(time);
    }

    /// <summary>
    /// An empty path stands for the model's own node.
    /// </summary>
    private static Transform? Find(SceneObject model, string path) => path.Length == 0 ? model.Transform : model.Transform.Find(path);

    private sealed class NodePart(NodeTrack track, Transform node)
    {
        /// <summary>
        /// Each curve has its own index, which goes back into its next Find.
        /// </summary>
        private int _positionKey, _rotationKey, _scaleKey;

        public void Apply(float time)
        {
            // Skip nodes that are gone, since parts of a model may be shot off.
            if (node.Object.IsGone)
                return;

            // SetLocalPose takes both values, so a missing track passes on what the node has now.
            Vector3 position = node.LocalPosition;
            if (track.Position is { } positions)
            {
                _positionKey = positions.Find(time, _positionKey, out float fraction);
                position = positions.Values[_positionKey];
                // The next key is read only for a fraction above 0, so Find must give 0 at the
                // last key. Between X 2 and 4, a fraction of 0.25 gives 2.5.
                if (fraction > 0)
                    position = Vector3.Lerp(position, positions.Values[_positionKey + 1], fraction);
            }

            Quaternion rotation = node.LocalRotation;
            if (track.Rotation is { } rotations)
            {
                _rotationKey = rotations.Find(time, _rotationKey, out float fraction);
                rotation = rotations.Values[_rotationKey];
                if (fraction > 0)
                    rotation = Quaternion.Slerp(rotation, rotations.Values[_rotationKey + 1], fraction);
            }

            node.SetLocalPose(position, rotation);
            if (track.Scale is { } scales)
            {
                _scaleKey = scales.Find(time, _scaleKey, out float fraction);
                Vector3 scale = scales.Values[_scaleKey];
                // Written only if the track has scales; otherwise the node's scale stays
                // untouched.
                node.LocalScale = fraction > 0 ? Vector3.Lerp(scale, scales.Values[_scaleKey + 1], fraction) : scale;
            }
        }
    }

    private sealed class ShapePart(ShapeTrack track, IBlendShapes shapes)
    {
        private int _key;

        public void Apply(float time)
        {
            _key = track.Weight.Find(time, _key, out float fraction);
            float weight = track.Weight.Values[_key];
            // Weights 20 and 60 at a fraction of 0.5 give 40.
            shapes.SetShapeWeight(track.Shape, fraction > 0 ? float.Lerp(weight, track.Weight.Values[_key + 1], fraction) : weight);
        }
    }
}
