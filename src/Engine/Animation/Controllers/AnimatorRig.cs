/*
 * Resolves the tracks of clips to numbered nodes and shapes, mixes layers in plain fields, and
 * writes the result to the model only at the end. Binding comes first, as it fills the two lists
 * and decides which channels of a node are driven; masks come after it. For a frame, the animator
 * calls Rest, then BlendLayer from the lowest layer up, then Show. Within a layer, weighted
 * samples pile up in sums that are then laid over the pose so far and cleared.
 */
namespace Vantrel.Engine;

/// <summary>The nodes and blend shapes that the clips of one animator move, and the pose that is being blended for them.</summary>
internal sealed class AnimatorRig(Transform root, Humanoid? humanoid)
{
    /// <summary>
    /// Only ever grows, so the numbers held by bound clips and masks stay valid.
    /// </summary>
    private readonly List<Node> _nodes = [];
    private readonly Dictionary<Transform, int> _numbers = [];
    private readonly List<Shape> _shapes = [];
    private readonly Dictionary<AnimationClip, BoundClip> _clips = [];

    public BoundClip Bind(AnimationClip clip, bool isMirrored)
    {
        if (isMirrored)
            clip = MirroredClips.Of(clip);
        // Tracks are resolved once per clip; later calls return the same bound clip. A mirrored
        // loop starts at 0.5, half a cycle in.
        if (!_clips.TryGetValue(clip, out BoundClip? bound))
            _clips.Add(clip, bound = new BoundClip(clip, [.. clip.Nodes.Select(NumberOf)], [.. clip.Shapes.Select(NumberOf)], isMirrored && clip.Loops ? 0.5f : 0));
        return bound;
    }

    /// <summary>For each node, whether it is one of the named nodes or human bones, or lies below one. Null if no names are given.</summary>
    public bool[]? MaskOf(List<string> names)
    {
        if (names.Count == 0)
            return null;

        Transform?[] bones = [.. names.Select(name => Humanoid.TryParse(name, out HumanBone bone) ? humanoid?[bone] : null)];
        // Has one entry per node known now, and Add indexes it by node number. It must therefore
        // be made anew once further clips are bound.
        return [.. _nodes.Select(node => IsMasked(node.Transform))];

        // Climbs the parents up to the root and no further, so names above the model don't count.
        // Names that are no bone leave nulls in the array, which can't match as the node isn't
        // null.
        bool IsMasked(Transform? node) => node is not null && (names.Contains(node.Object.Name) || bones.Contains(node) || node != root && IsMasked(node.Parent));
    }

    /// <summary>Starts a new pose from the rest pose.</summary>
    public void Rest()
    {
        foreach (Node node in _nodes)
            (node.Position, node.Rotation, node.Scale) = (node.RestPosition, node.RestRotation, node.RestScale);
        foreach (Shape shape in _shapes)
            shape.Value = 0;
    }

    /// <summary>Blends a layer over the pose. Where its clips have no tracks, the pose below shows through.</summary>
    public void BlendLayer(LayerPlayback layer)
    {
        foreach (WeightedClip clip in layer.ClipWeights)
            Add(clip.Clip, clip.Clip.SecondsAt(clip.To), clip.Weight * layer.Weight, layer.Mask);
        // Nodes without samples in this layer have a weight of 0 and keep their pose.
        foreach (Node node in _nodes)
            node.ApplyLayer();
        foreach (Shape shape in _shapes)
            (shape.Value, shape.Sum, shape.Weight) = (shape.Value * (1 - shape.Weight) + shape.Sum, 0, 0);
    }

    public void Show()
    {
        foreach (Node node in _nodes)
        {
            // Skip nodes that are gone, since parts of a model may be shot off.
            if (node.Transform.Object.IsGone)
                continue;
            // A channel that no bound clip drives gets its present value back, so what other code
            // has set there survives.
            node.Transform.SetLocalPose(node.AnimatesPosition ? node.Position : node.Transform.LocalPosition, node.AnimatesRotation ? node.Rotation : node.Transform.LocalRotation);
            if (node.AnimatesScale)
                node.Transform.LocalScale = node.Scale;
        }

        foreach (Shape shape in _shapes)
            shape.Owner.SetShapeWeight(shape.Number, shape.Value);
    }

    private void Add(BoundClip bound, float seconds, float weight, bool[]? mask)
    {
        NodeTrack[] tracks = bound.Clip.Nodes;
        for (int i = 0; i < tracks.Length; i++)
        {
            int number = bound.Nodes[i];
            if (number >= 0 && (mask is null || mask[number]))
                _nodes[number].Add(tracks[i], seconds, weight);
        }

        for (int i = 0; i < bound.Shapes.Length; i++)
        {
            if (bound.Shapes[i] < 0)
                continue;
            Shape shape = _shapes[bound.Shapes[i]];
            shape.Sum += bound.Clip.Shapes[i].Weight.At(seconds) * weight;
            shape.Weight += weight;
        }
    }

    private int NumberOf(NodeTrack track)
    {
        HumanBone bone = default;
        bool isHuman = humanoid is not null && Humanoid.TryParse(track.NodeName, out bone);
        // A human bone is found through the humanoid alone; the path serves for other nodes.
        if ((isHuman ? humanoid![bone] : Find(track.Path)) is not { } transform)
            return -1;

        if (!_numbers.TryGetValue(transform, out int number))
        {
            _numbers.Add(transform, number = _nodes.Count);
            _nodes.Add(new Node(transform, isHuman ? humanoid!.RetargetOf(bone) : null));
        }

        // People keep the lengths of their own limbs, whatever model the clip was made with.
        Node moved = _nodes[number];
        // The flags gather over all bound clips and are never cleared. If one clip moves a node
        // and another has no track for it, the node goes back to rest during the second instead of
        // freezing.
        moved.AnimatesPosition |= track.Position is not null && (!isHuman || bone == HumanBone.Hips);
        moved.AnimatesRotation |= track.Rotation is not null;
        moved.AnimatesScale |= track.Scale is not null && !isHuman;
        return number;
    }

    private int NumberOf(ShapeTrack track)
    {
        if (Find(track.Path)?.Object.Get<IBlendShapes>() is not { } owner)
            return -1;

        int number = _shapes.FindIndex(shape => shape.Owner == owner && shape.Number == track.Shape);
        if (number < 0)
            _shapes.Add(new Shape(owner, track.Shape));
        // A new shape was added at the end, so its number is the last index.
        return number < 0 ? _shapes.Count - 1 : number;
    }

    private Transform? Find(string path) => path.Length == 0 ? root : root.Find(path);

    private sealed class Node(Transform transform, BoneRetarget? fit)
    {
        /// <summary>
        /// Read when the node is first bound, so the model must stand in its rest pose then.
        /// </summary>
        public readonly Vector3 RestPosition = transform.LocalPosition, RestScale = transform.LocalScale;
        public readonly Quaternion RestRotation = transform.LocalRotation;
        public Vector3 Position, Scale;
        public Quaternion Rotation;
        public bool AnimatesPosition, AnimatesRotation, AnimatesScale;

        // Weighted sums of the layer that is being blended; in the vectors, the fourth number is the sum of the weights.
        private Vector4 _positions, _scales;
        private Quaternion _rotations;
        private float _rotationWeight;

        public Transform Transform => transform;

        public void Add(NodeTrack track, float seconds, float weight)
        {
            if (AnimatesPosition && track.Position is { } positions)
                _positions += new Vector4(fit is null ? positions.At(seconds) : Vector3.Transform(positions.At(seconds), fit.Place), 1) * weight;
            if (AnimatesScale && track.Scale is { } scales)
                _scales += new Vector4(scales.At(seconds), 1) * weight;
            if (track.Rotation is not { } rotations)
                return;

            Quaternion rotation = fit is null ? rotations.At(seconds) : fit.Before * rotations.At(seconds) * fit.After;
            // A quaternion and its negative are the same rotation, but would cancel out in a sum:
            // two halves of opposite sign give zero. Each sample is turned to the side of the sum
            // so far, the first one to that of the pose below.
            _rotations += rotation * (Quaternion.Dot(rotation, _rotationWeight > 0 ? _rotations : Rotation) < 0 ? -weight : weight);
            _rotationWeight += weight;
        }

        public void ApplyLayer()
        {
            // With x = 1 below, and clips at 2 and 4 that weigh 0.125 and 0.375, the sum is 1.75
            // and W is 0.5: 1 * 0.5 + 1.75 = 2.25.
            Position = Position * (1 - _positions.W) + _positions.AsVector3();
            Scale = Scale * (1 - _scales.W) + _scales.AsVector3();
            // A weighted sum of different unit quaternions is shorter than 1, hence the
            // normalising.
            if (_rotationWeight > 0)
                Rotation = Quaternion.Normalize(Rotation * (1 - _rotationWeight) + _rotations);
            (_positions, _scales, _rotations, _rotationWeight) = (default, default, default, 0);
        }
    }

    private sealed class Shape(IBlendShapes owner, int number)
    {
        public float Value, Sum, Weight;

        public IBlendShapes Owner => owner;
        public int Number => number;
    }
}
