namespace Vantrel.Engine;

/// <summary>Group of the constraints on its object and those below it. They share a weight.</summary>
public sealed class Rig : SceneComponent
{
    /// <summary>Strength of the group's constraints, from 0, which leaves the pose as it is, to 1.</summary>
    public float Weight = 1;
}

/// <summary>Changes a pose after the clips have made it.</summary>
public abstract class RigConstraint : SceneComponent
{
    /// <summary>Strength of the constraint, multiplied by the weight of the rig.</summary>
    public float Weight = 1;

    /// <summary>Nodes that the constraint turns.</summary>
    internal abstract IEnumerable<Transform?> Turned { get; }

    internal abstract void Apply(float weight);
}

/// <summary>
/// Applies rigs to each pose of the <see cref="Animator"/> on the same object, in their order. The last changes are undone before each
/// pose, or they would add up in nodes that no clip moves.
/// </summary>
public sealed class RigBuilder : SceneComponent
{
    public List<Rig> Layers = [];

    private (Rig Rig, RigConstraint Constraint)[] _steps = [];
    private Transform[] _turned = [];
    private Quaternion[] _before = [];
    private bool _isApplied;

    /// <summary>Collects the constraints that the layers have now, and the nodes that these turn.</summary>
    public void Build()
    {
        Undo();
        _steps = [.. Layers.SelectMany(static rig => rig.Object.Collect<RigConstraint>(inactive: true), static (rig, constraint) => (rig, constraint))];
        _turned = [.. _steps.SelectMany(static step => step.Constraint.Turned).OfType<Transform>().Distinct()];
        _before = new Quaternion[_turned.Length];
    }

    internal void Apply()
    {
        for (int i = 0; i < _turned.Length; i++)
            _before[i] = _turned[i].LocalRotation;
        _isApplied = true;

        foreach ((Rig rig, RigConstraint constraint) in _steps)
        {
            float weight = Math.Clamp(rig.Weight * constraint.Weight, 0, 1);
            if (weight > 0 && rig.IsWorking && constraint.IsWorking)
                constraint.Apply(weight);
        }
    }

    internal void Undo()
    {
        for (int i = 0; _isApplied && i < _turned.Length; i++)
        {
            if (!_turned[i].Object.IsGone)
                _turned[i].LocalRotation = _before[i];
        }

        _isApplied = false;
    }

    protected override void OnEnabled() => Object.Get<Animator>()?.Constraints = this;

    /// <summary>The last pose stays: a ragdoll begins from it.</summary>
    protected override void OnDisabled()
    {
        _isApplied = false;
        if (Object.Get<Animator>() is { } animator && animator.Constraints == this)
            animator.Constraints = null;
    }
}
