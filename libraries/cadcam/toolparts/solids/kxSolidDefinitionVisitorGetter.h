#pragma once

namespace cadcam
{

template <class T>
class kxSolidDefinition;
template <class T>
class kxWireSolidDefinition;
template <class T>
class kxContourTurningSolidDefinition;
template <class T>
class kxTurningSolidDefinition;
template <class T>
class kxMeshSolidDefinition;
template <class T>
class kxExtrudedSolidDefinition;
template <class T>
class kxRevolvedSolidDefinition;

/// Does what depends on the kind of a solid definition.
template <class T>
class kxSolidDefinitionVisitorGetter
{
public:
    virtual ~kxSolidDefinitionVisitorGetter() = default;

    virtual void Visit(const kxWireSolidDefinition<T>& solid) = 0;
    /// Passed over unless overridden.
    virtual void Visit(const kxContourTurningSolidDefinition<T>&) {}
    virtual void Visit(const kxTurningSolidDefinition<T>& solid) = 0;
    virtual void Visit(const kxMeshSolidDefinition<T>& solid) = 0;
    virtual void Visit(const kxExtrudedSolidDefinition<T>& solid) = 0;
    virtual void Visit(const kxRevolvedSolidDefinition<T>& solid) = 0;
    /// A definition of none of these kinds.
    virtual void Visit(const kxSolidDefinition<T>& solid) = 0;
};

} // namespace cadcam
