#include "engine/resources/Template.h"
#include "engine/scene/SceneObject.h"

namespace engine {

Template::~Template() {
    if (SceneObject* object = inert) object->DestroyNow();
}

SceneObject& Template::Create(SceneObject* parent) const {
    SceneObject& copy = CreateInactive(parent);
    copy.SetActive(true);
    return copy;
}

SceneObject& Template::CreateInactive(SceneObject* parent) const {
    SceneObject& copy = SceneObject::CreateInactive(name, parent);
    build(copy);
    return copy;
}

const SceneObject& Template::Inert() const {
    if (!inert) {
        SceneObject& object = CreateInactive();
        object.SurviveSceneChanges();
        inert = object;
    }
    return *inert;
}

} // namespace engine
